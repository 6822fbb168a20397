	.include "demo/boot_area.inc"
	boot_area "KORVANE DEMO DISC", "DEMO", 0x06010000
