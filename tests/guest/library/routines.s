! The places of the library's routines in the game's program, with the constants that native code
! reads out of them.
	.set BASE, 0x06010000

	.macro routine address, function
	.org \address - BASE
	mov.l	8f, r0
	jmp	@r0
	nop
	.align 2
8:	.long \function
	.endm

	.section .text._start, "ax"
	.global _start
_start:
	mov.l	stack, r15
	mov.l	entry, r0
	jmp	@r0
	nop
	.align 2
stack:	.long 0x060FFF00
entry:	.long main

	routine 0x0602BA24, ReadPads
	.org 0x0602BA24 + 72 - BASE
	.long pads

	routine 0x06044D78, OpenFile
	routine 0x06045020, StartFile
	routine 0x06045308, CloseFile
	routine 0x06045394, PollFile

	routine 0x06058934, SendCommand
	.org 0x06058934 + 0x210 - BASE
	.long manager + 40
	.org 0x06058934 + 0x2E0 - BASE
	.long pad_data
	.org 0x06058934 + 0x30C - BASE
	.global manager_status
manager_status:
	.fill 20
