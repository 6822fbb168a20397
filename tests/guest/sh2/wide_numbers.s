! Sums, differences, products and shifts of 64-bit numbers, each held in two registers.
	.include "sh2/program.inc"
work:
	mov.l	seed_high,r0
	mov.l	seed_low,r1
	mov.l	other_high,r2
	mov.l	other_low,r3
	mov	#100,r5
	mov	r4,r6		! Where results go.
	mov	r4,r7
step:
	clrt			! r0:r1 += r2:r3
	addc	r3,r1
	addc	r2,r0
	mov.l	r0,@r6
	mov.l	r1,@(4,r6)

	clrt			! r8:r9 = r2:r3 - r0:r1
	mov	r2,r8
	mov	r3,r9
	subc	r1,r9
	subc	r0,r8
	mov.l	r8,@(8,r6)
	mov.l	r9,@(12,r6)

	clrt			! r10:r11 = -(r8:r9)
	negc	r9,r11
	negc	r8,r10
	mov.l	r10,@(16,r6)
	mov.l	r11,@(20,r6)

	dmulu.l	r1,r9		! r2:r3 = low 64 bits of r0:r1 * r8:r9
	sts	mach,r2
	sts	macl,r3
	mul.l	r1,r8
	sts	macl,r12
	add	r12,r2
	mul.l	r0,r9
	sts	macl,r12
	add	r12,r2
	mov.l	r2,@(24,r6)
	mov.l	r3,@(28,r6)

	dmuls.l	r0,r8
	sts	mach,r12
	xor	r12,r3
	shll	r1		! r0:r1 <<= 1, and the bit that falls out comes back below.
	rotcl	r0
	movt	r12
	or	r12,r1
	shar	r2		! r2:r3 >>= 1
	rotcr	r3
	dt	r5
	bf/s	step
	add	#32,r6

	clrmac			! The sum of the products of all that was stored and its neighbour.
	mov	r4,r8
	mov	r4,r9
	add	#4,r9
	mov.w	products,r5
product:
	mac.l	@r8+,@r9+
	dt	r5
	bf	product
	sts.l	mach,@-r8
	sts.l	macl,@-r8
	rts
	mov	r6,r0

products:	.word	700
	.align	2
seed_high:	.long	0x01234567
seed_low:	.long	0x89ABCDEF
other_high:	.long	0xFEDCBA98
other_low:	.long	0x76543210
