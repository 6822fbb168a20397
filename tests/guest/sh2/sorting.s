! Shell sort of 1,024 signed words.
	.include "sh2/program.inc"
work:
	mov.w	count,r3
	mov.l	seed,r0
	mov.l	factor,r2
	mov	r4,r6
fill:
	mul.l	r2,r0
	sts	macl,r0
	add	#77,r0
	mov.l	r0,@r6
	dt	r3
	bf/s	fill
	add	#4,r6

	mov.w	first_gap,r5
pass:
	mov	r4,r1
	add	r5,r1
next:
	mov.l	@r1,r0
	mov	r1,r2
shift:
	mov	r2,r3
	sub	r5,r3
	cmp/hs	r4,r3
	bf	place
	mov.l	@r3,r7
	cmp/gt	r0,r7
	bf	place
	mov.l	r7,@r2
	bra	shift
	mov	r3,r2
place:
	mov.l	r0,@r2
	add	#4,r1
	cmp/hs	r6,r1
	bf	next
	shlr	r5
	mov	#4,r0
	cmp/hs	r0,r5
	bt	pass
	rts
	mov	r6,r0

count:		.word	1024
first_gap:	.word	2048
	.align	2
seed:		.long	0x2545F491
factor:		.long	0x41C64E6D
