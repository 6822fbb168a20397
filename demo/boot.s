! The disc's boot area: who we are, where the first file of the disc goes, and a jump to it.
	.set PROGRAM, 0x06010000

	.macro field text, length
8:	.ascii "\text"
	.fill \length - (. - 8b), 1, ' '
	.endm

	.text
area:
	.ascii "SEGA SEGASATURN "
	field "KORVANE", 16		! maker
	field "DEMO", 10		! product number
	.ascii "V1.000"
	.ascii "20261231"
	field "CD-1/1", 8
	field "JTUBKAEL", 16		! areas
	field "J", 16			! peripherals
	field "KORVANE DEMO DISC", 112
	.org 0xE0
	.long 0x8000			! size of this area
	.org 0xF0
	.long PROGRAM

	.org 0xE00
	.global _start
_start:
	mov.l	program, r0
	jmp	@r0
	nop
	.align 2
program:
	.long PROGRAM
	.org 0x8000
