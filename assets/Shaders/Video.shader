// A picture of a video, from the planes in which it is stored. Its alpha is multiplied in, as in all that is drawn into a texture.
shader "ZELK/Video"

texture _Brightness black
texture _Blue grey
texture _Red grey
texture _Alpha white
vector _Levels 0 1 1 0              // black, and how far brightness and colours reach
vector _Weights 1.402 -0.3441 -0.7141 1.772
float _Tall 1                       // the share of the target that it covers, from the middle up and down

pass Forward
test Always
write Off
cull Off

common
varying vec2 uv;

vertex
void main()
{
    uv = screenUv();
    uv.y = 0.5 - (uv.y - 0.5) / _Tall;
    gl_Position = screenPosition();
}

fragment
void main()
{
    float light = (texture(_Brightness, uv).a - _Levels.x) * _Levels.y;
    float blue = (texture(_Blue, uv).a - 128.0 / 255.0) * _Levels.z;
    float red = (texture(_Red, uv).a - 128.0 / 255.0) * _Levels.z;
    vec3 picture = light + vec3(_Weights.x * red, _Weights.y * blue + _Weights.z * red, _Weights.w * blue);
    float alpha = texture(_Alpha, uv).a * step(abs(uv.y - 0.5), 0.5);
    color = vec4(clamp(picture, 0.0, 1.0) * alpha, alpha);
}
