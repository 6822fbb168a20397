| Shell sort of 1,024 signed words.
	.include "m68k/program.inc"
work:
	movea.l	%a0,%a1
	move.w	#1023,%d1
	move.l	#0x2545F491,%d0
fill:
	move.l	%d0,%d2
	lsl.l	#5,%d2
	eor.l	%d2,%d0
	ror.l	#7,%d0
	move.w	%d0,(%a1)+
	dbra	%d1,fill

	move.w	#1024,%d5		| The gap, in bytes.
pass:
	lea	(%a0,%d5.w),%a2
next:
	move.w	(%a2),%d0
	movea.l	%a2,%a3
shift:
	movea.l	%a3,%a4
	suba.w	%d5,%a4
	cmpa.l	%a0,%a4
	bcs	place
	cmp.w	(%a4),%d0
	bge	place
	move.w	(%a4),(%a3)
	movea.l	%a4,%a3
	bra	shift
place:
	move.w	%d0,(%a3)
	addq.l	#2,%a2
	cmpa.l	%a1,%a2
	bcs	next
	lsr.w	#1,%d5
	cmpi.w	#2,%d5
	bcc	pass
	movea.l	%a1,%a0
	rts
