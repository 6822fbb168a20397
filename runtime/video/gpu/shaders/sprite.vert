#version 450
// One quad of the VDP1: the rectangle around it, cut to its clipping, with the quad's record beside it.

layout(set = 1, binding = 0) uniform Target {
    vec2 size;          // In pixels of the frame buffer.
    uint scale;         // How many of the target's pixels each of them has across and down.
    uint vdp1Snapshot;  // Where the VDP1's memory begins in the frame's data.
};

layout(location = 0) in vec4 quadAB;
layout(location = 1) in vec4 quadCD;
layout(location = 2) in vec4 quadClip;
layout(location = 3) in vec4 quadClipOut;
layout(location = 4) in uvec4 quadWords;
layout(location = 5) in uvec2 quadGouraud;
layout(location = 6) in uint quadStepsLeftOut;

layout(location = 0) flat out vec4 cornersAB;
layout(location = 1) flat out vec4 cornersCD;
layout(location = 2) flat out vec4 clip;
layout(location = 3) flat out vec4 clipOut;
layout(location = 4) flat out uvec4 words;
layout(location = 5) flat out uvec2 gouraud;
layout(location = 6) flat out uvec2 scaleAndSnapshot;
layout(location = 7) flat out uint stepsLeftOut;

void main() {
    cornersAB = quadAB;
    cornersCD = quadCD;
    clip = quadClip;
    clipOut = quadClipOut;
    words = quadWords;
    gouraud = quadGouraud;
    scaleAndSnapshot = uvec2(scale, vdp1Snapshot);
    stepsLeftOut = quadStepsLeftOut;

    vec2 low = max(min(min(quadAB.xy, quadAB.zw), min(quadCD.xy, quadCD.zw)), quadClip.xy);
    vec2 high = min(max(max(quadAB.xy, quadAB.zw), max(quadCD.xy, quadCD.zw)), quadClip.zw);
    vec2 side = vec2(gl_VertexIndex & 1, gl_VertexIndex >> 1);
    // Whole pixels: the corners of one field's lines may lie halfway into one.
    vec2 place = mix(floor(low), ceil(max(high, low)), side) / size;
    gl_Position = vec4(place.x * 2.0 - 1.0, 1.0 - place.y * 2.0, 0.0, 1.0);
}
