| The demo's sound driver: it plays a tune on three voices. It lies at the start of sound RAM, where
| the sound processor looks for its vectors.
	.set	CHIP, 0x100000
	.set	TIMER_A, 0x418
	.set	ENABLED, 0x41E
	.set	CLEARED, 0x422
	.set	LEVEL_BIT_1, 0x426
	.set	TIMER_A_BIT, 0x40

| The melody as far as it has been played: how many notes, then the tick and the pitch of each.
	.set	PLAYED, 0x4000
	.set	PLAYED_MOST, 1000

	.set	TICKS_A_ROW, 24			| A tick is 256 samples long.
	.set	SLOT_SIZE, 32
	.set	KEY_ON, 0x0820			| with a loop
	.set	KEY_OFF, 0x0020
	.set	EXECUTE, 0x1000

	.section .text._start
	.globl	_start
_start:
	.long	PLAYED, start			| The stack lies below the played notes.
	.rept	24
	.long	idle
	.endr
	.long	tick				| level 2
	.rept	37
	.long	idle
	.endr

start:
	lea	CHIP,%a5
	lea	instruments,%a0
	move.l	%a5,%a1
	moveq	#5,%d1				| two slots for each voice
slot:
	move.l	%a0,%a2
	btst	#0,%d1
	bne	first
	lea	22(%a0),%a0
first:
	moveq	#10,%d0
	addq.l	#2,%a1
word:
	move.w	(%a2)+,(%a1)+
	dbra	%d0,word
	lea	SLOT_SIZE-24(%a1),%a1
	dbra	%d1,slot

	move.w	#0x000F,0x400(%a5)		| volume
	move.w	#0x00FF,16*SLOT_SIZE+22(%a5)	| the disc's own sound, left and right
	move.w	#0x00EF,17*SLOT_SIZE+22(%a5)
	clr.w	TIMER_A(%a5)
	move.w	#TIMER_A_BIT,LEVEL_BIT_1(%a5)
	move.w	#TIMER_A_BIT,ENABLED(%a5)
	clr.w	PLAYED
	lea	tune,%a3
	moveq	#1,%d7				| ticks to the next row
	moveq	#0,%d6				| ticks so far
sleep:
	stop	#0x2000
	bra	sleep

tick:
	move.w	#TIMER_A_BIT,CLEARED(%a5)
	addq.w	#1,%d6
	subq.w	#1,%d7
	bne	idle
	moveq	#TICKS_A_ROW,%d7
	cmpa.l	#tune_end,%a3
	bne	row
	lea	tune_again,%a3
row:
	lea	voices,%a0
	moveq	#2,%d5
voice:
	moveq	#0,%d0
	move.b	(%a3)+,%d0
	beq	silent
	bsr	play
silent:
	addq.l	#2,%a0
	dbra	%d5,voice
	move.w	(%a5),%d0
	ori.w	#EXECUTE,%d0
	move.w	%d0,(%a5)
idle:
	rte

| The voice at a0 lets its note go and plays d0, in semitones, on its other slot.
play:
	move.w	(%a0),%d1
	move.w	#KEY_OFF,(%a5,%d1.w)
	eori.w	#SLOT_SIZE,%d1
	move.w	%d1,(%a0)
	divu.w	#12,%d0				| the octave, and above it the tone
	move.l	%d0,%d2
	swap	%d2
	add.w	%d2,%d2
	lea	tones,%a1
	move.w	(%a1,%d2.w),%d2
	subq.w	#4,%d0
	andi.w	#15,%d0
	moveq	#11,%d3
	lsl.w	%d3,%d0
	or.w	%d0,%d2
	move.w	%d2,16(%a5,%d1.w)
	move.w	#KEY_ON,(%a5,%d1.w)
	cmpi.w	#2,%d5
	bne	done
	move.w	PLAYED,%d0			| The first voice is the melody.
	cmpi.w	#PLAYED_MOST,%d0
	beq	done
	addq.w	#1,PLAYED
	add.w	%d0,%d0
	add.w	%d0,%d0
	lea	PLAYED+2,%a1
	move.w	%d6,(%a1,%d0.w)
	move.w	%d2,2(%a1,%d0.w)
done:
	rts

| 1024 * (2^(n/12) - 1)
tones:	.word	0, 61, 125, 194, 266, 343, 424, 510, 602, 698, 801, 909

| Which slot each voice has, by its address.
voices:	.word	0, 2*SLOT_SIZE, 4*SLOT_SIZE

| Words 1 to 11 of the voices' slots: where the wave lies and loops, its envelope, level, and the way
| to the speakers and to the echo.
	.set	PERIOD, 169
instruments:
	.word	0x8000, 0, PERIOD, 0x541F, 0x3CCE, 0x0000, 0, 0, 0, 0x0006, 0xC0E3
	.word	0x8200, 0, PERIOD, 0x431C, 0x3C4D, 0x0010, 0, 0, 0, 0x0003, 0xA300
	.word	0x8200, 0, PERIOD, 0x431F, 0x3C4D, 0x0004, 0, 0, 0, 0, 0xC000

| The tune, an eighth a row: melody, middle voice and bass. 0 lets a note sound on.
	.macro	notes what:vararg
	.byte	\what
	.endm
	.set	F2, 29
	.set	G2, 31
	.set	A2, 33
	.set	C3, 36
	.set	E3, 40
	.set	G3, 43
	.set	A3, 45
	.set	B3, 47
	.set	C4, 48
	.set	D4, 50
	.set	E4, 52
	.set	G4, 55
	.set	A4, 57
	.set	B4, 59
	.set	C5, 60
	.set	D5, 62
	.set	E5, 64
	.set	F5, 65
	.set	G5, 67
	.set	A5, 69
tune:
	notes	E5,0,0,	0,0,0,	0,0,0,	0,0,0,	0,0,0,	0,0,0,	0,0,0,	0,0,0
tune_again:
	notes	A4,C4,A2, 0,0,0, C5,E4,0, 0,0,0, E5,C4,A2, 0,0,0, D5,E4,0, 0,0,0
	notes	C5,A3,F2, 0,0,0, D5,C4,0, 0,0,0, E5,A3,F2, 0,0,0, 0,C4,0, 0,0,0
	notes	G4,B3,G2, 0,0,0, B4,D4,0, 0,0,0, D5,B3,G2, 0,0,0, C5,D4,0, 0,0,0
	notes	B4,C4,A2, 0,0,0, C5,E4,0, 0,0,0, A4,C4,A2, 0,0,0, 0,E4,0, 0,0,0
	notes	A4,C4,A2, 0,0,0, E5,E4,0, 0,0,0, A5,C4,A2, 0,0,0, G5,E4,0, 0,0,0
	notes	F5,A3,F2, 0,0,0, E5,C4,0, 0,0,0, D5,A3,F2, 0,0,0, 0,C4,0, 0,0,0
	notes	E5,G3,C3, 0,0,0, D5,C4,0, 0,0,0, C5,B3,G2, 0,0,0, B4,D4,0, 0,0,0
	notes	A4,C4,A2, 0,0,0, 0,E4,0, 0,0,0, 0,A4,A2, 0,0,0, 0,0,0, 0,0,0
tune_end:
