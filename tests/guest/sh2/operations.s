! Every operation between registers over all pairs of edge values, with T clear and set. Each leaves
! one sum of all its results, in this order.
	.include "sh2/program.inc"

! r0 and r1 are the operands, r2 starts as T; results are taken from r0, T, MACH and MACL.
	.macro	each operation
	bsr	over_all_pairs
	nop
	bra	2f
	nop
	shlr	r2
	\operation
	rts
	movt	r2
2:
	.endm

work:
	sts.l	pr,@-r15
	each	"add r1,r0"
	each	"add #-77,r0"
	each	"addc r1,r0"
	each	"and r1,r0"
	each	"and #0xA5,r0"
	each	"cmp/eq r1,r0"
	each	"cmp/eq #-128,r0"
	each	"cmp/ge r1,r0"
	each	"cmp/gt r1,r0"
	each	"cmp/hi r1,r0"
	each	"cmp/hs r1,r0"
	each	"cmp/pl r0"
	each	"cmp/pz r0"
	each	"cmp/str r1,r0"
	each	clrt
	each	sett
	each	"dt r0"
	each	"exts.b r1,r0"
	each	"exts.w r1,r0"
	each	"extu.b r1,r0"
	each	"extu.w r1,r0"
	each	"mov r1,r0"
	each	"mov #-3,r0"
	each	"neg r1,r0"
	each	"negc r1,r0"
	each	"not r1,r0"
	each	"or r1,r0"
	each	"or #0x5A,r0"
	each	"rotcl r0"
	each	"rotcr r0"
	each	"rotl r0; clrt"	! qemu 7.2 gives a wrong T here.
	each	"rotr r0; clrt"
	each	"shal r0"
	each	"shar r0"
	each	"shll r0"
	each	"shll2 r0"
	each	"shll8 r0"
	each	"shll16 r0"
	each	"shlr r0"
	each	"shlr2 r0"
	each	"shlr8 r0"
	each	"shlr16 r0"
	each	"sub r1,r0"
	each	"subc r1,r0"
	each	"swap.b r1,r0"
	each	"swap.w r1,r0"
	each	"tst r1,r0"
	each	"tst #0x81,r0"
	each	"xor r1,r0"
	each	"xor #0xFF,r0"
	each	"xtrct r1,r0"
	each	"mul.l r1,r0"
	each	"muls.w r1,r0"
	each	"mulu.w r1,r0"
	each	"dmuls.l r1,r0"
	each	"dmulu.l r1,r0"
	each	"div0s r1,r0"
	each	div0u
	lds.l	@r15+,pr
	rts
	mov	r4,r0

! Runs the operation that stands 4 bytes behind the call.
over_all_pairs:
	sts	pr,r3
	add	#4,r3
	mov	#0,r11		! The sum.
	mov.l	factor,r12
	mov.l	values_address,r5
	mov.l	values_end_address,r8
first:
	mov.l	values_address,r6
second:
	mov	#1,r7
with_t:
	mov.l	@r5,r0
	mov.l	@r6,r1
	clrmac
	jsr	@r3
	mov	r7,r2
	add	r2,r11
	xor	r0,r11
	sts	mach,r0
	add	r0,r11
	sts	macl,r0
	xor	r0,r11
	mul.l	r12,r11
	sts	macl,r11
	add	#-1,r7
	cmp/pz	r7
	bt	with_t
	add	#4,r6
	cmp/hs	r8,r6
	bf	second
	add	#4,r5
	cmp/hs	r8,r5
	bf	first
	mov.l	r11,@r4
	add	#-4,r3
	jmp	@r3
	add	#4,r4

	.align	2
factor:			.long	0x01000193
values_address:		.long	values
values_end_address:	.long	values_end

	.data
	.align	2
values:	.long	0, 1, 2, 0x7F, 0x80, 0xFF, 0x7FFF, 0x8000, 0xFFFF, 0x10000
	.long	0x12345678, 0x7FFFFFFF, 0x80000000, 0x80000001, 0xFEDC8001, 0xFFFFFF80, 0xFFFFFFFF
values_end:
