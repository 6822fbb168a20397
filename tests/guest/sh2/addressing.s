! Every way to load and store, with the address registers that each leaves behind.
	.include "sh2/program.inc"
work:
	mov	r4,r8		! What is read lies first in the buffer,
	mov.l	pattern,r0
	mov	#64,r1
fill:
	mov.l	r0,@r4
	rotr	r0
	add	#119,r0
	dt	r1
	bf/s	fill
	add	#4,r4
	mov	r4,r9		! and what is written behind it.
	mov	r4,r10
	mov.w	written,r0
	add	r0,r10

	mov.b	@r8,r1
	mov.b	r1,@r9
	mov.w	@r8,r1
	add	#2,r9
	mov.w	r1,@r9
	mov.l	@r8,r1
	add	#2,r9
	mov.l	r1,@r9
	mov.b	@r8+,r1
	mov.b	@r8+,r2
	mov.w	@r8+,r3
	mov.l	@r8+,r5
	mov.b	r1,@-r10
	mov.b	r2,@-r10
	mov.w	r3,@-r10
	mov.l	r5,@-r10
	mov	r8,r11
	mov.l	@r11+,r11	! The loaded value wins over the increment.
	mov.l	r11,@-r10
	mov	r10,r11
	mov.l	r11,@-r11	! What is stored is the register before the decrement;
	mov.l	@r11,r1		! as an address it is made relative to the buffer.
	sub	r9,r1
	mov.l	r1,@r11

	mov	#20,r0
	mov.b	@(r0,r8),r1
	mov.w	@(r0,r8),r2
	mov.l	@(r0,r8),r3
	mov.l	r3,@(r0,r9)
	mov	#26,r0
	mov.w	r2,@(r0,r9)
	mov	#29,r0
	mov.b	r1,@(r0,r9)

	mov.b	@(15,r8),r0
	mov.b	r0,@(15,r9)
	mov.w	@(30,r8),r0
	mov.w	r0,@(30,r9)
	mov.l	@(60,r8),r0
	mov.l	r0,@(60,r9)

	ldc	r8,gbr
	mov.b	@(77,gbr),r0
	mov	r0,r1
	mov.w	@(78,gbr),r0
	mov	r0,r2
	mov.l	@(80,gbr),r0
	mov	r0,r3
	ldc	r9,gbr
	mov	r1,r0
	mov.b	r0,@(77,gbr)
	mov	r2,r0
	mov.w	r0,@(78,gbr)
	mov	r3,r0
	mov.l	r0,@(80,gbr)
	mov	#60,r0
	and.b	#0x3C,@(r0,gbr)
	mov	#61,r0
	or.b	#0xC3,@(r0,gbr)
	mov	#62,r0
	xor.b	#0x55,@(r0,gbr)
	mov	#63,r0
	tst.b	#0x40,@(r0,gbr)
	movt	r1
	mov	r9,r2
	add	#100,r2
	mov.b	r1,@r2
	add	#1,r2
	tas.b	@r2
	movt	r1
	tas.b	@r2
	rotcl	r1
	add	#3,r2
	mov.l	r1,@r2

	mova	pattern,r0
	mov.l	@r0,r1
	mov.l	r1,@(4,r2)
	mov.w	written,r1
	mov.l	r1,@(8,r2)

	lds	r1,mach
	lds	r2,macl
	sts	mach,r3
	mov.l	r3,@(12,r2)
	add	#32,r2
	sts.l	mach,@-r2
	lds.l	@r2+,macl
	sts.l	macl,@-r2
	stc.l	gbr,@-r2
	ldc.l	@r2+,gbr
	stc	gbr,r3
	sub	r9,r3
	mov.l	r3,@-r2

	mov.w	written,r0
	rts
	add	r9,r0

written:	.word	0x200
	.align	2
pattern:	.long	0x9E3779B9
