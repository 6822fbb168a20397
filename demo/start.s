! Where the boot area jumps to: clear what the program expects to be zero, then run it.
	.section .text.start
	.global _start
_start:
	mov.l	stack, r15
	mov.l	bss, r1
	mov.l	end, r2
	mov	#0, r0
1:	cmp/hs	r2, r1
	bt	2f
	mov.l	r0, @r1
	bra	1b
	add	#4, r1
2:	mov.l	entry, r0
	jsr	@r0
	nop
3:	bra	3b
	nop
	.align 2
stack:	.long 0x060FFF00
bss:	.long _bss_start
end:	.long _bss_end
entry:	.long main
