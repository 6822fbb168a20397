! The disc's boot area: who we are, where the first file of the disc goes, and a jump to it.
	.section .text
	.macro field text, length
8:	.ascii "\text"
	.space \length - (. - 8b), ' '
	.endm

	.ascii "SEGA SEGASATURN "
	field "KORVANE", 16		! maker
	field "DEMO", 10		! product number
	field "V1.000", 6
	field "20261231", 8
	field "CD-1/1", 8
	field "JTUBKAEL", 16		! areas
	field "J", 16			! peripherals
	field "KORVANE DEMO DISC", 112
	.space 0xE0 - 0xD0
	.long 0x8000			! size of the boot area
	.long 0
	.long 0, 0			! stacks: the system's own
	.long PROGRAM			! where the first file goes
	.long 0, 0, 0
	.space 0xE00 - 0x100

	mov.l	program, r0
	jmp	@r0
	nop
	.align 2
program:
	.long PROGRAM
	.space 0x8000 - (. - .text)
	.set PROGRAM, 0x06010000
