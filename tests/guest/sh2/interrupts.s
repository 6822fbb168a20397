! Counts the blankings of 60 frames. Meanwhile the slave answers a question, a block is moved by DMA
! and summed up, and the pad is read. Ends with what came of it in r0 to r4.
	.equ	frames_to_count, 60
	.equ	block_words, 0x100

	.text
	.global	_start
_start:					! Both processors begin here.
	mov.l	bus_control,r1
	mov.l	@r1,r0
	shll16	r0
	cmp/pz	r0
	bf	slave

	mov.l	vector_table,r1
	ldc	r1,vbr
	mov.l	first_scu_vector,r0
	add	r0,r1
	mov.l	vblank_handler,r0
	mov.l	r0,@r1
	mov.l	hblank_handler,r0
	mov.l	r0,@(8,r1)
	bsr	open_mask
	nop
	mov	#0,r0
	ldc	r0,sr

	mov.l	results,r8		! Counting begins with a VBlank-IN.
first_frame:
	mov.l	@r8,r0
	tst	r0,r0
	bt	first_frame
	mov	#0,r0
	mov.l	r0,@r8
	mov.l	r0,@(4,r8)

	bsr	ask_slave
	nop
	mov.l	r0,@(8,r8)
	bsr	sum_by_dma
	nop
	mov.l	r0,@(12,r8)
	bsr	read_pad
	nop
	mov.l	r0,@(16,r8)

	mov	#frames_to_count,r1
last_frame:
	mov.l	@r8,r0
	cmp/eq	r1,r0
	bf	last_frame
	mov	#0xF0-0x100,r1
	extu.b	r1,r1
	ldc	r1,sr
	mov.l	@(4,r8),r1
	mov.l	@(8,r8),r2
	mov.l	@(12,r8),r3
	mov.l	@(16,r8),r4
done:
	bra	done
	nop

	.align	2
bus_control:	.long	0xFFFFFFE0	! Bit 15 tells the slave.
vector_table:	.long	vectors
first_scu_vector:	.long	0x40 * 4
vblank_handler:	.long	vblank
hblank_handler:	.long	hblank
results:	.long	vblanks

vblank:
	mov.l	r1,@-r15
	mov.l	vblank_counter,r1
	bra	count
	mov.l	r0,@-r15
hblank:
	mov.l	r1,@-r15
	mov.l	hblank_counter,r1
	mov.l	r0,@-r15
count:
	mov.l	@r1,r0
	add	#1,r0
	mov.l	r0,@r1
	sts.l	pr,@-r15
	bsr	open_mask
	nop
	lds.l	@r15+,pr
	mov.l	@r15+,r0
	mov.l	@r15+,r1
	rte
	nop

! Lets both blankings through. The SCU masks every source when one is taken.
open_mask:
	mov.l	scu_mask,r1
	mov.l	blankings_only,r0
	rts
	mov.l	r0,@r1

	.align	2
hblank_counter:	.long	hblanks
vblank_counter:	.long	vblanks
scu_mask:	.long	0x25FE00A0
blankings_only:	.long	0xBFFA

! The slave squares a number and signals that it is done.
ask_slave:
	mov.l	smpc_flag,r1
	mov	#1,r0
	mov.b	r0,@r1
	mov	#2,r0			! SSHON
	add	#0x1F-0x63,r1
	mov.b	r0,@r1
	mov.l	timer_status,r1
no_signal:
	mov.b	@r1,r0
	tst	#0x80,r0
	bt	no_signal
	mov.l	question,r1
	rts
	mov.l	@(4,r1),r0

slave:
	mov.l	question,r1
	mov.l	@r1,r0
	mul.l	r0,r0
	sts	macl,r0
	mov.l	r0,@(4,r1)
	mov.l	master_signal,r1
	mov.w	r0,@r1
	sleep

	.align	2
timer_status:	.long	0xFFFFFE11
question:	.long	number
master_signal:	.long	0x21800000

! 1 + 2 + ... + 256, after the numbers have gone through the VDP2's memory.
sum_by_dma:
	sts.l	pr,@-r15
	mov.l	words,r2
	mov.l	block_end,r1
fill:
	mov.l	r2,@-r1
	dt	r2
	bf	fill
	mov.l	video,r6
	bsr	move
	mov	r1,r5
	mov.l	block_end,r4
	mov	r6,r5
	bsr	move
	mov	r4,r6
	mov	r4,r1
	mov.l	words,r2
	mov	#0,r0
add:
	mov.l	@r1+,r3
	dt	r2
	bf/s	add
	add	r3,r0
	lds.l	@r15+,pr
	rts
	nop

! The block from r5 to r6.
move:
	mov.l	dma_level_0,r1
	mov.l	r5,@r1
	mov.l	r6,@(4,r1)
	mov.l	words,r0
	shll2	r0
	mov.l	r0,@(8,r1)
	mov.l	step_and_start,r0
	mov.l	r0,@(12,r1)
	mov	#7,r2
	mov.l	r2,@(20,r1)
	rts
	mov.l	r0,@(16,r1)

	.align	2
words:		.long	block_words
block_end:	.long	numbers + 4 * block_words
video:		.long	0x25E00000
dma_level_0:	.long	0x25FE0000
step_and_start:	.long	0x101

! The pad word of the first port: a set bit for a pressed button.
read_pad:
	mov.l	smpc_flag,r2
	mov	#1,r0
	mov.b	r0,@r2
	mov.l	smpc,r1
	mov	#0,r0			! No status, only the pads, and at once.
	mov.b	r0,@(1,r1)
	mov	#0x0A,r0
	mov.b	r0,@(3,r1)
	mov	#0xF0-0x100,r0
	mov.b	r0,@(5,r1)
	add	#0x1F,r1
	mov	#0x10,r0		! INTBACK
	mov.b	r0,@r1
no_report:
	mov.b	@r2,r0
	tst	r0,r0
	bf	no_report
	add	#0x25-0x1F,r1		! OREG2 and OREG3
	mov.b	@(2,r1),r0
	extu.b	r0,r2
	mov.b	@r1,r0
	shll8	r0
	or	r2,r0
	not	r0,r0
	rts
	extu.w	r0,r0

	.align	2
smpc:		.long	0x20100000
smpc_flag:	.long	0x20100063

	.data
	.align	2
number:		.long	1234, 0

	.bss
	.align	2
vblanks:	.space	4
hblanks:	.space	4
		.space	12		! The other results.
numbers:	.space	8 * block_words
vectors:	.space	0x80 * 4
