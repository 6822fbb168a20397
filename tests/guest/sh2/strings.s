! A text measured, copied, turned round, put in capitals, searched and compared.
	.include "sh2/program.inc"
work:
	sts.l	pr,@-r15
	mov.l	text_address,r8

	mov	r8,r1		! Its length, four bytes at a time.
	mov	#0,r2
length:
	mov.l	@r1+,r3
	cmp/str	r2,r3
	bf	length
	add	#-4,r1
length_byte:
	mov.b	@r1+,r3
	tst	r3,r3
	bf	length_byte
	add	#-1,r1
	mov	r1,r9		! The end of the text.
	sub	r8,r1
	mov.l	r1,@r4
	add	#4,r4

	mov	r8,r1		! Backwards.
	mov	r4,r2
	add	r9,r2
	sub	r8,r2
	mov	r2,r4
reverse:
	mov.b	@r1+,r0
	mov.b	r0,@-r2
	cmp/hs	r9,r1
	bf	reverse

	mov	r8,r1		! In capitals.
	mov	#'a',r5
	mov	#'z',r6
capital:
	mov.b	@r1+,r0
	cmp/ge	r5,r0
	bf	keep
	cmp/gt	r6,r0
	bt	keep
	add	#'A'-'a',r0
keep:
	mov.b	r0,@r4
	cmp/hs	r9,r1
	bf/s	capital
	add	#1,r4

	mov.l	words_address,r10	! Where each word stands.
search:
	mov.b	@r10,r0
	tst	r0,r0
	bt	done
	mov	r8,r1
try:
	mov	r1,r2
	mov	r10,r3
compare:
	mov.b	@r3+,r5
	tst	r5,r5
	bt	found
	mov.b	@r2+,r0
	cmp/eq	r0,r5
	bt	compare
	add	#1,r1
	cmp/hs	r9,r1
	bf	try
	mov	r8,r1
	add	#-1,r1
found:
	sub	r8,r1
	mov	r1,r0
	mov.b	r0,@(1,r4)
	swap.b	r0,r0
	mov.b	r0,@r4
	add	#2,r4
next_word:
	mov.b	@r10+,r0
	cmp/eq	#0,r0
	bf	next_word
	bra	search
	nop
done:
	lds.l	@r15+,pr
	rts
	mov	r4,r0

	.align	2
text_address:	.long	text
words_address:	.long	words

	.data
	.align	2
text:	.ascii	"Two fighters enter the ring. The crowd falls silent, the bell is struck, and before its "
	.ascii	"sound has died away one of them lies on the boards, looking up at the lights. "
	.asciz	"Nobody saw the blow; everybody will tell of it for years to come."
	.space	4
words:	.asciz	"ring", "bell", "boards", "referee", "lights", "come."
	.byte	0
