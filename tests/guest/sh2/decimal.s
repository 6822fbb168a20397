! Packed decimal numbers: made from binary ones, added, and printed as digits.
	.include "sh2/program.inc"
work:
	sts.l	pr,@-r15
	mov.l	start,r8
	mov.l	growth,r9
	mov	#0,r10		! The sum, packed.
	mov	#60,r11
number:
	bsr	pack
	mov	r8,r1
	bsr	add_packed
	mov	r0,r2
	mov	r2,r10
	bsr	print
	mov	r10,r1
	mov	r8,r1
	shlr2	r1
	shlr2	r1
	sub	r1,r8
	add	r9,r8
	dt	r11
	bf	number
	lds.l	@r15+,pr
	rts
	mov	r4,r0

! The packed form of r1, at most 99,999,999, in r0. Digits from 5 up gain 3 before each doubling.
pack:
	mov	#0,r0
	mov	#32,r3
	mov.l	threes,r5
	mov.l	eights,r6
pack_bit:
	mov	r0,r2
	add	r5,r2
	and	r6,r2
	shlr2	r2
	mov	r2,r7
	shlr	r7
	or	r7,r2
	add	r2,r0
	shll	r1
	rotcl	r0
	dt	r3
	bf	pack_bit
	rts
	nop

! r2 += r10, both packed: each digit starts 6 higher, and loses that again where nothing was carried.
add_packed:
	mov.l	sixes,r0
	add	r10,r0
	mov	r0,r3
	xor	r2,r3
	add	r0,r2
	xor	r2,r3
	not	r3,r3
	mov.l	carries,r0
	and	r0,r3
	shlr2	r3
	mov	r3,r0
	shlr	r0
	or	r0,r3
	rts
	sub	r3,r2

! The eight digits of r1, and a line's end.
print:
	mov	#8,r3
digit:
	rotl	r1
	rotl	r1
	rotl	r1
	rotl	r1
	mov	r1,r0
	and	#15,r0
	add	#'0',r0
	mov.b	r0,@r4
	dt	r3
	bf/s	digit
	add	#1,r4
	mov	#10,r0
	mov.b	r0,@r4
	rts
	add	#1,r4

	.align	2
start:		.long	12345678
growth:		.long	654321
threes:		.long	0x33333333
eights:		.long	0x88888888
sixes:		.long	0x06666666
carries:	.long	0x11111110
