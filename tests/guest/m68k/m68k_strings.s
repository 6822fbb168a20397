| A text measured, turned round, put in capitals and searched.
	.include "m68k/program.inc"
work:
	lea	text,%a1
	movea.l	%a1,%a2
length:
	tst.b	(%a2)+
	bne	length
	subq.l	#1,%a2			| The end of the text.

	movea.l	%a2,%a3			| Backwards.
reverse:
	move.b	-(%a3),(%a0)+
	cmpa.l	%a1,%a3
	bhi	reverse

capital:				| In capitals.
	move.b	(%a3)+,%d0
	beq	find
	cmpi.b	#'a',%d0
	bcs	keep
	cmpi.b	#'z',%d0
	bhi	keep
	bclr	#5,%d0
keep:
	move.b	%d0,(%a0)+
	bra	capital

find:					| Where each word stands.
	lea	words,%a4
word:
	tst.b	(%a4)
	beq	done
	moveq	#-1,%d1
try:
	addq.w	#1,%d1
	lea	(%a1,%d1.w),%a3
	cmpa.l	%a2,%a3
	bcc	missing
	movea.l	%a4,%a5
compare:
	tst.b	(%a5)
	beq	found
	cmpm.b	(%a5)+,(%a3)+
	beq	compare
	bra	try
missing:
	moveq	#-1,%d1
found:
	move.w	%d1,%d0
	lsr.w	#8,%d0
	move.b	%d0,(%a0)+
	move.b	%d1,(%a0)+
next:
	tst.b	(%a4)+
	bne	next
	bra	word
done:
	rts

	.data
text:	.ascii	"Two fighters enter the ring. The crowd falls silent, the bell is struck, and before its "
	.ascii	"sound has died away one of them lies on the boards, looking up at the lights. "
	.asciz	"Nobody saw the blow; everybody will tell of it for years to come."
words:	.asciz	"ring", "bell", "boards", "referee", "lights", "come."
	.byte	0
