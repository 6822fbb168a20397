! What compiled code calls for the arithmetic that the SH-2 lacks. Beside their result these change
! T and, where it says so, no more registers than are named.

	.text
	.align 2

! r0 = r4 / r5. Changes r1 and r4.
	.global __udivsi3
__udivsi3:
	mov	#0, r0
	div0u
	.rept	32
	rotcl	r4
	div1	r5, r0
	.endr
	rotcl	r4
	rts
	mov	r4, r0

! The same with signs. Changes r1 to r3.
	.global __sdivsi3
__sdivsi3:
	mov	r4, r0
	mov	r4, r1
	mov	#0, r2
	rotcl	r1
	subc	r1, r1		! the sign, as the dividend's upper half
	subc	r2, r0		! a negative dividend becomes its one's complement
	div0s	r5, r1
	.rept	32
	rotcl	r0
	div1	r5, r1
	.endr
	rotcl	r0
	rts
	addc	r2, r0

! r0 = r4 shifted by the lowest five bits of r0.
	.macro	shift_by_bits name, one, two, eight, sixteen
	.global \name
\name:
	mov.l	r4, @-r15
	tst	#1, r0
	bt	1f
	\one	r4
1:	tst	#2, r0
	bt	1f
	\two	r4
1:	tst	#4, r0
	bt	1f
	\two	r4
	\two	r4
1:	tst	#8, r0
	bt	1f
	\eight	r4
1:	tst	#16, r0
	bt	1f
	\sixteen r4
1:	mov	r4, r0
	rts
	mov.l	@r15+, r4
	.endm

	shift_by_bits __ashlsi3_r0, shll, shll2, shll8, shll16
	shift_by_bits __lshrsi3_r0, shlr, shlr2, shlr8, shlr16

! r0 = r4 >> r5 with its sign, as a function like any other.
	.global __ashrsi3
__ashrsi3:
	cmp/pz	r4
	bt/s	__lshrsi3_r0
	mov	r5, r0
	sts.l	pr, @-r15
	bsr	__lshrsi3_r0
	not	r4, r4
	lds.l	@r15+, pr
	rts
	not	r0, r0

! r0 and r1 = r4 and r5 as one number >> r6, as a function like any other.
	.global __ashrdi3
__ashrdi3:
	tst	r6, r6
	bt	2f
1:	shar	r4
	rotcr	r5
	dt	r6
	bf	1b
2:	mov	r4, r0
	rts
	mov	r5, r1

! r4 >>= the number in the name, with its sign.
	.irp	n, 31, 30, 29, 28, 27, 26, 25, 24, 23, 22, 21, 20, 19, 18, 17
	.global __ashiftrt_r4_\n
__ashiftrt_r4_\n:
	shar	r4
	.endr
	.global __ashiftrt_r4_16
__ashiftrt_r4_16:
	swap.w	r4, r4
	rts
	exts.w	r4, r4
	.irp	n, 15, 14, 13, 12, 11, 10, 9, 8, 7, 6, 5, 4, 3, 2
	.global __ashiftrt_r4_\n
__ashiftrt_r4_\n:
	shar	r4
	.endr
	rts
	shar	r4

! Copies as many bytes as the name says from r5 to r4. Changes r0.
	.irp	n, 64, 60, 56, 52, 48, 44, 40, 36, 32, 28, 24, 20, 16, 12, 8, 4
	.global __movmemSI\n
__movmemSI\n:
	mov.l	@(\n - 4, r5), r0
	mov.l	r0, @(\n - 4, r4)
	.endr
	rts
	nop

! Copies more. The number of words less 16 stands in r6 in an odd way: the last four bits, less
! one, are turned over. Changes r0 and r4 to r6.
	.global __movmem
__movmem:
	add	#-1, r6
	mov	#15, r0
	xor	r0, r6
	add	#16, r6
1:	mov.l	@r5+, r0
	mov.l	r0, @r4
	dt	r6
	bf/s	1b
	add	#4, r4
	rts
	nop
