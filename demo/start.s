! Where the boot area jumps to.
	.section .text._start
	.global _start
_start:
	mov.l	stack, r15
	mov.l	entry, r0
	jmp	@r0
	nop
	.align 2
stack:	.long 0x060FFF00
entry:	.long main
