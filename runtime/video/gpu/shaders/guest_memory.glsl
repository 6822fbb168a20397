// Guest memory within the frame's data, in the guest's byte order. It begins at a multiple of four.

uint Byte(uint memory, uint address) {
    return data[(memory + address) >> 2] >> (address & 3u) * 8u & 0xFFu;
}

// At an even address.
uint Word(uint memory, uint address) {
    uint word = data[(memory + address) >> 2] >> (address & 2u) * 8u & 0xFFFFu;
    return (word << 8 & 0xFF00u) | word >> 8;
}
