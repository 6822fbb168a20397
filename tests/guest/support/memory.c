// The compiler writes calls of these two by itself.

void* memcpy(void* to, const void* from, unsigned long size) {
    char* out = to;
    const char* in = from;
    while (size--) *out++ = *in++;
    return to;
}

void* memset(void* to, int value, unsigned long size) {
    char* out = to;
    while (size--) *out++ = (char)value;
    return to;
}
