| CRC-32 of 4,096 bytes, by a table that is made first; one result for every 256 bytes.
	.include "m68k/program.inc"
work:
	lea	table,%a1
	moveq	#0,%d1
entry:
	move.l	%d1,%d0
	moveq	#7,%d2
bit:
	lsr.l	#1,%d0
	bcc	even
	eori.l	#0xEDB88320,%d0
even:
	dbra	%d2,bit
	move.l	%d0,(%a1)+
	addq.b	#1,%d1
	bne	entry

	lea	table,%a1
	moveq	#-1,%d1
	moveq	#0,%d2
byte:
	move.w	%d2,%d0
	mulu.w	%d0,%d0
	lsr.l	#2,%d0
	eor.b	%d2,%d0
	eor.b	%d1,%d0
	andi.w	#0xFF,%d0
	add.w	%d0,%d0
	add.w	%d0,%d0
	move.l	(%a1,%d0.w),%d3
	lsr.l	#8,%d1
	eor.l	%d3,%d1
	addq.w	#1,%d2
	tst.b	%d2
	bne	more
	move.l	%d1,%d0
	not.l	%d0
	move.l	%d0,(%a0)+
more:
	cmpi.w	#4096,%d2
	bne	byte
	rts

	.bss
	.align	2
table:	.space	1024
