! Calls, returns and branches with what stands in their delay slots: a deep recursion, a table of
! targets and every conditional branch, taken and not.
	.include "sh2/program.inc"
work:
	sts.l	pr,@-r15
	mov	#3,r0		! Ackermann's function of 3 and 3.
	bsr	ackermann
	mov	#3,r1
	mov.l	r0,@r4

	mov	#0,r8		! A path through the table, kept as a number.
	mov	#0,r9
	mov	#40,r10
jump:
	mov	r9,r0
	and	#3,r0
	shll2	r0
	shll	r0
	braf	r0
	shll	r8
targets:
	add	#1,r8
	add	#3,r9
	bra	joined
	nop
	add	#-5,r8
	add	#5,r9
	bra	joined
	nop
	xor	r9,r8
	bra	joined
	add	#7,r9
	nop
	bsr	twice
	add	#1,r9
	nop
	nop
joined:
	dt	r10
	bf	jump
	mov.l	r8,@(4,r4)
	mov.l	r9,@(8,r4)

	mov	#0,r0		! Each conditional branch adds its own bit where it goes on.
	sett
	bt	1f
	or	#1,r0
1:	bf	2f
	or	#2,r0
2:	bt/s	3f
	or	#4,r0
	or	#8,r0
3:	bf/s	4f
	or	#16,r0
	or	#32,r0
4:	clrt
	bf/s	5f
	sett
	or	#64,r0
5:	bt	6f
	or	#128,r0
6:	mov.l	r0,@(12,r4)

	mov.l	far,r1
	mova	from,r0
	sub	r0,r1
	mov	#5,r0
	.align	2
	bsrf	r1
	add	#1,r0
from:
	mov.l	r0,@(16,r4)

	mov.l	far,r1
	jsr	@r1
	mov	#0,r1		! The target was read before.
	mov.l	r0,@(20,r4)
	lds.l	@r15+,pr
	mov	r4,r0
	rts
	add	#24,r0

twice:
	rts
	shll	r8

ackermann:			! r0 = A(r0, r1); r2 is kept.
	tst	r0,r0
	bf	1f
	add	#1,r1
	rts
	mov	r1,r0
1:	sts.l	pr,@-r15
	mov.l	r2,@-r15
	tst	r1,r1
	bf/s	2f
	mov	r0,r2
	mov	#1,r1
	bsr	ackermann
	add	#-1,r0
	bra	3f
	mov.l	@r15+,r2
2:	bsr	ackermann
	add	#-1,r1
	mov	r0,r1
	mov	r2,r0
	bsr	ackermann
	add	#-1,r0
	mov.l	@r15+,r2
3:	lds.l	@r15+,pr
	rts
	nop

	.align	2
far:	.long	square

	.section .text.far, "ax"
	.space	0x1000
square:
	mul.l	r0,r0
	rts
	sts	macl,r0
