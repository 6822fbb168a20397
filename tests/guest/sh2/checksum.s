! CRC-32 of 4,096 bytes, by a table that is made first; one result for every 256 bytes.
	.include "sh2/program.inc"
work:
	mov.l	table_address,r5
	mov.l	polynomial,r6
	mov	#0,r1
entry:
	mov	r1,r0
	mov	#8,r2
bit:
	shlr	r0
	bf	even
	xor	r6,r0
even:
	dt	r2
	bf	bit
	mov.l	r0,@r5
	add	#1,r1
	extu.b	r1,r0
	tst	r0,r0
	bf/s	entry
	add	#4,r5

	mov.l	table_address,r5
	mov.w	length,r7
	mov	#-1,r1
	mov	#0,r2
byte:
	mul.l	r2,r2
	sts	macl,r0
	shlr2	r0
	xor	r2,r0
	xor	r1,r0
	extu.b	r0,r0
	shll2	r0
	mov.l	@(r0,r5),r3
	shlr8	r1
	xor	r3,r1
	add	#1,r2
	mov	r2,r0
	tst	#0xFF,r0
	bf	more
	not	r1,r0
	mov.l	r0,@r4
	add	#4,r4
more:
	cmp/hs	r7,r2
	bf	byte
	rts
	mov	r4,r0

length:		.word	4096
	.align	2
polynomial:	.long	0xEDB88320
table_address:	.long	table

	.bss
	.align	2
table:	.space	1024
