#version 450
// A picture over the whole target.

layout(set = 2, binding = 0) uniform sampler2D picture;

layout(location = 0) in vec2 place;
layout(location = 0) out vec4 color;

void main() { color = texture(picture, place); }
