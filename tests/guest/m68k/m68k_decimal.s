| Packed decimal numbers of eight digits: Fibonacci's, their differences and their complements,
| printed as digits.
	.include "m68k/program.inc"
work:
	lea	numbers,%a5
	clr.l	(%a5)
	move.l	#1,4(%a5)
	moveq	#59,%d7
number:
	lea	4(%a5),%a1		| The first becomes the sum of both,
	lea	8(%a5),%a2
	move.w	#4,%ccr
	.rept	4
	abcd	-(%a2),-(%a1)
	.endr
	move.l	(%a5),%d0
	bsr	print
	move.l	(%a5),%d1		| and the two change places.
	move.l	4(%a5),(%a5)
	move.l	%d1,4(%a5)

	move.l	(%a5),%d2		| Their difference, a byte at a time.
	move.w	#4,%ccr
	moveq	#3,%d3
difference:
	sbcd	%d1,%d2
	ror.l	#8,%d1
	ror.l	#8,%d2
	dbra	%d3,difference
	move.l	%d2,%d0
	bsr	print

	move.l	%d2,8(%a5)
	move.w	#4,%ccr
	nbcd	11(%a5)
	nbcd	10(%a5)
	nbcd	9(%a5)
	nbcd	8(%a5)
	move.l	8(%a5),%d0
	bsr	print
	dbra	%d7,number
	rts

| The eight digits of d0, and a line's end.
print:
	moveq	#7,%d5
digit:
	rol.l	#4,%d0
	moveq	#15,%d4
	and.b	%d0,%d4
	addi.b	#'0',%d4
	move.b	%d4,(%a0)+
	dbra	%d5,digit
	move.b	#10,(%a0)+
	rts

	.bss
	.align	2
numbers: .space	12
