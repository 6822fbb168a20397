| Every instruction that an ordinary program can use, with every addressing mode it takes, on a
| table of operands. For each instruction a block is printed: its text, then for every case the
| registers, the flags and the memory window that its operands lie in, as it left them.

	.equ	CASES, 24
	.equ	NAME_SIZE, 80
	.equ	WINDOW_SIZE, 64
	.equ	OUTCOME_SIZE, 64+4+WINDOW_SIZE

	.macro	check instruction
	.pushsection .rodata
70:	.asciz	"\instruction"
	.popsection
	move.l	#70b,name
71:	jsr	load_case
	lea	window+56,%sp
	move.w	case_flags,%ccr
	\instruction
	move.w	%sr,flags
	movem.l	%d0-%d7/%a0-%a7,registers
	lea	stack,%sp
	jsr	keep_case
	bne	71b
	bra	73f
72:	.long	0x89ABCDEF,0x01234567,0x7FFF8000,0x00FF55AA
73:
	.endm

| An instruction with each kind of source between its two parts, or of target at its end.
	.macro	check_sources before,after
	.irp	source,%d0,(%a0),(%a0)+,-(%a0),6(%a0),"-4(%a0,%d7.w)","8(%a0,%a5.l)",window+20,72f(%pc),"72f(%pc,%d7.w)",#0x5A
	check	"\before\source\after"
	.endr
	.endm

	.macro	check_memories before
	.irp	target,(%a1),(%a1)+,-(%a1),-2(%a1),"4(%a1,%d7.w)",window+36
	check	"\before\target"
	.endr
	.endm

	.macro	check_targets before
	check	"\before\()%d1"
	check_memories "\before"
	.endm

	.text
	.globl	_start
_start:
	lea	stack,%sp
	move.l	#binary_cases,cases
	jsr	start_block

	.irp	size,b,w,l
	.irp	target,%d1,(%a1),(%a1)+,-(%a1),-2(%a1),"4(%a1,%d7.w)",window+36
	check_sources "move.\size ",",\target"
	.endr
	check	"cmpm.\size (%a0)+,(%a1)+"
	.endr
	check	"move.b %d0,-(%sp)"
	check	"move.b (%sp)+,%d1"
	check	"move.l %a0,-(%a0)"
	check	"move.l (%a0)+,(%a0)+"

	.irp	operation,add,sub,and,or,cmp
	.irp	size,b,w,l
	check_sources "\operation\().\size ",",%d1"
	.endr
	.endr

	.irp	operation,add,sub,and,or,eor
	.irp	size,b,w,l
	check_memories "\operation\().\size %d2,"
	.endr
	.endr
	check	"eor.b %d2,%d1"
	check	"eor.w %d2,%d1"
	check	"eor.l %d2,%d1"

	.irp	operation,addi,subi,andi,ori,eori,cmpi
	.irp	size,b,w,l
	check_targets "\operation\().\size #0x7B,"
	check_targets "\operation\().\size #-128,"
	.endr
	.endr

	.irp	operation,addq,subq
	.irp	size,b,w,l
	check_targets "\operation\().\size #1,"
	check_targets "\operation\().\size #8,"
	.endr
	check	"\operation\().w #8,%a1"
	check	"\operation\().l #1,%a1"
	.endr

	.irp	operation,neg,negx,not,clr,tst
	.irp	size,b,w,l
	check_targets "\operation\().\size "
	.endr
	.endr

	.irp	operation,addx,subx
	.irp	size,b,w,l
	check	"\operation\().\size %d0,%d1"
	check	"\operation\().\size -(%a0),-(%a1)"
	.endr
	.endr

	.irp	operation,movea,adda,suba,cmpa
	.irp	size,w,l
	check_sources "\operation\().\size ",",%a2"
	.endr
	.endr
	check	"movea.l (%a0)+,%a0"

	.irp	operation,mulu,muls
	check_sources "\operation\().w ",",%d1"
	.endr

	.irp	operation,asl,asr,lsl,lsr,rol,ror,roxl,roxr
	.irp	size,b,w,l
	check	"\operation\().\size %d0,%d1"
	check	"\operation\().\size #1,%d1"
	check	"\operation\().\size #8,%d1"
	.endr
	.endr
	.irp	operation,rol,ror,roxl,roxr
	check_memories "\operation\().w "
	.endr

	.irp	operation,btst,bchg,bclr,bset
	check_targets "\operation %d0,"
	check_targets "\operation #29,"
	.endr
	check	"btst %d0,72f(%pc)"
	check	"btst %d0,#0x5A"
	check_targets "tas "
	.irp	condition,t,f,hi,ls,cc,cs,ne,eq,vc,vs,pl,mi,ge,lt,gt,le
	check_targets "s\condition "
	.endr

	check	"ext.w %d1"
	check	"ext.l %d1"
	check	"swap %d1"
	check	"exg %d0,%d1"
	check	"exg %a0,%a1"
	check	"exg %d0,%a1"
	check	"moveq #-128,%d1"
	check	"moveq #0,%d1"
	check	"move.w %d0,%ccr"
	check	"move.w (%a0)+,%ccr"
	check	"ori #0x15,%ccr"
	check	"andi #0x15,%ccr"
	check	"eori #0x15,%ccr"

	.irp	address,(%a0),6(%a0),"-4(%a0,%d7.w)","8(%a0,%a5.l)",window+20,0x1234.w,0xFFFF8766.w,72f(%pc),"72f(%pc,%d7.w)"
	check	"lea \address,%a1"
	check	"pea \address"
	.endr
	check	"link %a2,#-12; unlk %a2"
	check	"link %a2,#-12"
	check	"link %sp,#-12"

	.irp	size,w,l
	.irp	place,(%a0),-2(%a0),"-4(%a0,%d7.w)",window+20
	check	"movem.\size %d0/%d3/%d6/%a1/%a4,\place"
	check	"movem.\size \place,%d0/%d3/%d6/%a1/%a4"
	.endr
	check	"movem.\size %d0/%d3/%a1/%a4,-(%a1)"
	check	"movem.\size (%a1)+,%d0/%d3/%a1/%a4"
	check	"movem.\size 72f(%pc),%d0/%d3/%a1"
	check	"movep.\size %d0,3(%a0)"
	check	"movep.\size 3(%a0),%d1"
	.endr

	.irp	condition,hi,ls,cc,cs,ne,eq,vc,vs,pl,mi,ge,lt,gt,le
	check	"b\condition\().s 74f; moveq #1,%d0; 74:"
	check	"b\condition\().w 74f; moveq #1,%d0; 74:"
	check	"db\condition %d7,74f; moveq #1,%d0; 74:"
	.endr
	.irp	jump,bra.s,bra.w,bsr.s,bsr.w,jmp,jsr,"clr.w %d7; dbra %d7,"
	check	"\jump 74f; moveq #1,%d0; 74:"
	.endr
	check	"pea 74f; rts; moveq #1,%d0; 74:"
	check	"pea 74f; move.w %d0,-(%sp); rtr; moveq #1,%d0; 74:"

| After an overflow only V is defined. A divisor of 0 would end the program.
	.macro	keep_defined_flags
	bvc	75f
	move.w	#2,%ccr
75:
	.endm
	.irp	operation,divu,divs
	.irp	source,%d0,(%a0),-2(%a0)
	check	"ori.w #1,\source; \operation\().w \source,%d1; keep_defined_flags"
	.endr
	check	"\operation\().w #7,%d1; keep_defined_flags"
	check	"\operation\().w #-3,%d1; keep_defined_flags"
	check	"ext.l %d1; \operation\().w #-3,%d1; keep_defined_flags"
	.endr

| Decimal digits in every operand. N and V are undefined.
	.macro	keep_decimal_flags
	move.w	%sr,%d6
	andi.w	#0x15,%d6
	move.w	%d6,%ccr
	.endm
	move.l	#decimal_cases,cases
	jsr	start_block
	.irp	operation,abcd,sbcd
	check	"\operation %d0,%d1; keep_decimal_flags"
	check	"\operation -(%a0),-(%a1); keep_decimal_flags"
	.endr
	.irp	target,%d1,(%a1),(%a1)+,-(%a1),-2(%a1),"4(%a1,%d7.w)",window+36
	check	"nbcd \target; keep_decimal_flags"
	.endr

	moveq	#1,%d0
	moveq	#0,%d1
	trap	#0				| exit(0)

| Lays out the next case: the memory window, the flags and the registers.
load_case:
	movea.l	next_case,%a0
	lea	window,%a1
	moveq	#WINDOW_SIZE/4-1,%d0
1:	move.l	(%a0)+,(%a1)+
	dbra	%d0,1b
	move.w	(%a0)+,case_flags
	move.l	%a0,next_case
	movem.l	window,%d0-%d7
	andi.l	#0xFFFF0006,%d7			| An index for its low word,
	movea.w	#-6,%a5				| and one for the whole register.
	lea	window+16,%a0
	lea	window+32,%a1
	movea.l	%d5,%a2
	movea.l	%d6,%a3
	movea.w	#0x1234,%a4
	suba.l	%a6,%a6
	rts

| Appends the outcome to the block, which is printed when all cases are through; then Z is set.
keep_case:
	andi.w	#31,flags
	movea.l	next_outcome,%a1
	lea	outcome,%a0
	moveq	#OUTCOME_SIZE/4-1,%d0
1:	move.l	(%a0)+,(%a1)+
	dbra	%d0,1b
	move.l	%a1,next_outcome
	subq.w	#1,cases_left
	bne	3f

	movea.l	name,%a0
	lea	block,%a1
	moveq	#NAME_SIZE-1,%d0
2:	move.b	(%a0)+,(%a1)+
	dbra	%d0,2b
	moveq	#4,%d0
	moveq	#1,%d1
	move.l	#block,%d2
	move.l	#NAME_SIZE+CASES*OUTCOME_SIZE,%d3
	trap	#0				| write(1, block, size)

start_block:
	move.w	#CASES,cases_left
	move.l	#block+NAME_SIZE,next_outcome
	move.l	cases,next_case
	cmp.w	%d0,%d0
3:	rts

| The operands: random numbers, and those around powers of two, where carries and signs turn.
	.set	seed, 0x2545F491
	.macro	advance
	.set	seed, (seed*1103515245+12345)&0x7FFFFFFF
	.endm

	.section .rodata
	.align	2
binary_cases:
	.rept	CASES
	.rept	WINDOW_SIZE/4
	advance
	.set	pick, seed>>16
	advance
	.if	pick&1
	.long	(pick<<17^seed>>8)&0xFFFFFFFF
	.else
	.long	(((1<<((seed>>16)&31))-((pick>>1)&1))^-((pick>>2)&1))&0xFFFFFFFF
	.endif
	.endr
	advance
	.word	(seed>>16)&31
	.endr

decimal_cases:
	.rept	CASES
	.rept	WINDOW_SIZE
	advance
	.set	pick, seed>>16
	.byte	pick%10*16+pick/10%10
	.endr
	advance
	.word	(seed>>16)&31
	.endr

	.bss
	.balign	0x1000
cases:		.space	4
next_case:	.space	4
next_outcome:	.space	4
name:		.space	4
cases_left:	.space	2
case_flags:	.space	2
outcome:
registers:	.space	64
		.space	2
flags:		.space	2
window:		.space	WINDOW_SIZE
block:		.space	NAME_SIZE+CASES*OUTCOME_SIZE
		.space	256
stack:
