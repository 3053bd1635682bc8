// The vertices of a full-screen pass.
varying vec2 uv;
void main() { uv = screenUv(), gl_Position = screenPosition(); }
