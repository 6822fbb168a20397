	.include "demo/boot_area.inc"
	boot_area "KORVANE DUEL", "DUEL", 0x06004000
