! The CD library's routine that plays tracks: it asks the drive for what the request at r4 names. It
! needs nothing outside itself, since it is moved to its place first. korvane knows it by its shape.
	.set	COMMAND_DONE, 1
	.set	CR1, 0x10		! counted from the drive's flags
	.set	CR2, 0x14
	.set	CR3, 0x18
	.set	CR4, 0x1C

	.section .rodata
	.global cd_play, cd_play_end
	.align 2
cd_play:
	mov.l	drive, r1
	mov	#~COMMAND_DONE, r0
	mov.w	r0, @r1
	mov	#0x10, r0		! Play
	shll8	r0
	mov.w	r0, @(CR1, r1)
	mov.b	@(4, r4), r0		! from this track's
	shll8	r0
	add	#1, r0			! first index
	mov.w	r0, @(CR2, r1)
	mov	r4, r2
	add	#16, r2
	mov.b	@r2, r0			! as often as this says
	shll8	r0
	mov.w	r0, @(CR3, r1)
	mov.b	@(12, r4), r0		! to this track's
	shll8	r0
	add	#99, r0			! last one
	mov.w	r0, @(CR4, r1)
wait:
	mov.w	@r1, r0
	tst	#COMMAND_DONE, r0
	bt	wait
	rts
	mov	#0, r0
	.align 2
drive:	.long 0x25890008
	.org cd_play + 68		! as long as in a game
cd_play_end:
