! What compiled code calls for a division: r0 = r4 / r5. It expects all other registers kept but
! r1 and r4 of the unsigned one, r1 to r3 of the signed one.

	.text
	.align 2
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
