| Long numbers divided by short ones, a word at a time, and small ones with their signs.
	.include "m68k/program.inc"
work:
	move.l	#0x13579BDF,%d6
	moveq	#99,%d7
pair:
	move.l	%d6,%d0
	lsl.l	#3,%d0
	sub.l	%d0,%d6
	addi.l	#0x3C6EF35F,%d6

	move.l	%d6,%d0			| All its digits, the last one first.
digit:
	move.l	%d0,%d1
	clr.w	%d1
	swap	%d1
	divu.w	#10,%d1
	move.w	%d1,%d2
	move.w	%d0,%d1
	divu.w	#10,%d1
	swap	%d2
	move.w	%d1,%d2
	swap	%d1
	addi.b	#'0',%d1
	move.b	%d1,(%a0)+
	move.l	%d2,%d0
	bne	digit
	move.b	#10,(%a0)+

	move.l	%d6,%d0			| Its upper half by its lower one.
	move.w	%d0,%d1
	bne	divide
	moveq	#1,%d1
divide:
	swap	%d0
	ext.l	%d0
	muls.w	#11,%d0
	divs.w	%d1,%d0
	bvs	skip
	move.w	%d0,%d2
	muls.w	%d1,%d2
	move.l	%d2,%d3
	swap	%d0
	ext.l	%d0
	add.l	%d0,%d3			| The dividend again.
	moveq	#3,%d4
store:
	rol.l	#8,%d3
	move.b	%d3,(%a0)+
	dbra	%d4,store
skip:
	dbra	%d7,pair
	rts
