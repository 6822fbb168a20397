/* One segment that may be written and run, so that the flat binary has no gaps. The zeroed data
   lies in it too: nobody clears memory for a guest program. */
ENTRY(_start)
PHDRS { program PT_LOAD FLAGS(7); }
SECTIONS {
    . = base;
    .text : { *(.text._start) *(.text .text.* .rodata .rodata.*) } :program
    .data : { *(.data .data.* .bss .bss.* COMMON) } :program
    /DISCARD/ : { *(.comment .note.*) }
}
