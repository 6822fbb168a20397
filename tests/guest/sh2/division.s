! Quotients and remainders of 32-bit numbers, a bit at a time, unsigned and signed.
	.include "sh2/program.inc"
work:
	sts.l	pr,@-r15
	mov.l	seed,r8
	mov.l	factor,r9
	mov	#120,r10
pair:
	mul.l	r9,r8
	sts	macl,r8
	add	#13,r8
	mov	r8,r0
	mov	r10,r1
	shll2	r1
	add	#-128,r1	! Divisors from -124 to 352, most of them small.
	tst	r1,r1
	bt	skip
	bsr	divide_unsigned
	mov	r0,r2
	mov.l	r2,@r4
	mov.l	r3,@(4,r4)
	bsr	divide_signed
	mov	r0,r2
	mov.l	r2,@(8,r4)
	mov.l	r3,@(12,r4)
	add	#16,r4
skip:
	dt	r10
	bf	pair
	lds.l	@r15+,pr
	rts
	mov	r4,r0

! r2 / r1: the quotient in r2, what is left of the dividend in r3.
divide_unsigned:
	mov	#0,r3
	mov	#32,r5
	div0u
unsigned_bit:
	rotcl	r2
	div1	r1,r3
	movt	r6		! dt needs T.
	dt	r5
	bf/s	unsigned_bit
	shlr	r6
	rts
	rotcl	r2

divide_signed:
	mov	r2,r7
	rotcl	r7
	subc	r3,r3		! r3:r2 is the dividend with its sign.
	mov	#0,r7
	subc	r7,r2		! One less when negative, to round towards zero.
	div0s	r1,r3
	.rept	32
	rotcl	r2
	div1	r1,r3
	.endr
	rotcl	r2
	rts
	addc	r7,r2

	.align	2
seed:	.long	0x13579BDF
factor:	.long	0x5D588B65
