! The two shifts by a register that the SH-2 lacks, for code that a compiler wrote for the SH-4.
! r12 and r13 are kept free for them, and T is left as it was.

	.macro shift_by_register right, rm, rn
	movt	r13
	mov	\rm, r12
	cmp/pz	r12
	bf	3f
1:	tst	r12, r12
	bt	9f
	shll	\rn
	bra	1b
	add	#-1, r12
3:	\right	\rn
	add	#1, r12
	tst	r12, r12
	bf	3b
9:	shlr	r13
	.endm

	.macro shld rm, rn
	shift_by_register shlr, \rm, \rn
	.endm

	.macro shad rm, rn
	shift_by_register shar, \rm, \rn
	.endm
