! The sound processor's program, for the main one to put into sound RAM.
	.section .rodata
	.global sound_driver, sound_driver_end
	.align 2
sound_driver:
	.incbin "demo_sound_driver.bin"
	.align 1
sound_driver_end:
