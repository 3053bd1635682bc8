/*
 * Holds the GLSL text that shader passes build on, as constant strings for the vertex and the
 * fragment stage. Each stage has one string with its inputs, outputs and the shared view block,
 * and one with functions that use them, so the first has to stand before the second. The word
 * varying becomes out in one stage and in in the other, so code shared by both can declare a value
 * that passes between them once. SKINNED and CANVAS choose between variants when the text is
 * compiled.
 */
#include "Engine/Render/ShaderPrelude.h"

namespace Zelk::Engine::ShaderPrelude {

// A macro, because only literals join with their neighbours at compile time. Both stages thus
// declare the very same block, as linking them demands. The sizes 32 and 4 are written out here
// and have to agree with MostLights and MostCascades.
#define VIEW \
    R"(
layout(std140) uniform ViewBlock {
    mat4 _ViewProjection;                // from the place seen from the camera
    vec4 _CameraPosition;                // w: 1 orthographic
    vec4 _CameraForward;
    vec4 _FarMiddle, _FarRight, _FarUp;  // what lies behind the middle of the picture, and from there to its edges
    vec4 _ScreenSize;                    // pixels, then one pixel
    vec4 _Time;                          // game time, UI time, frame delta
    vec4 _AmbientSky, _AmbientEquator, _AmbientGround;
    vec4 _FogColor;                      // w: mode
    vec4 _FogRange;                      // start, 1 / (end - start), density
    vec4 _HeightFogColor;                // w: how thick it gets; 0: there is none
    vec4 _HeightFogLook;                 // density, how quickly it thins upwards, its ground, where it begins
    vec4 _HeightFogSun;                  // what the sun adds, and how closely around it
    mat4 _ShadowMatrix;
    vec4 _ShadowLook;                    // strength, offset along the normal, reach, offset in depth
    vec4 _ShadowCascades[4];             // from the widest into each: offset, scale (0: there is none), 1 / their number
    vec4 _LightPlaces[32];               // from the camera, 1 / range; or the direction to the light, 0
    vec4 _LightColors[32];               // linear; w: 1 with shadows
};
)"

const char Vertex[] = "#define varying out\n" VIEW R"(
layout(location = 0) in vec3 aPosition;
layout(location = 1) in vec3 aNormal;
layout(location = 2) in vec4 aTangent;
layout(location = 3) in vec4 aColor;
layout(location = 4) in vec2 aUv;
layout(location = 5) in vec2 aUv2;
layout(location = 8) in vec4 _row0;
layout(location = 9) in vec4 _row1;
layout(location = 10) in vec4 _row2;
layout(location = 11) in uvec4 _lightList;
flat out uvec4 _lights;
)";

// A place is three rows of four numbers, kept as the columns of a mat3x4, so vectors are
// multiplied from the left. The missing fourth row is 0, 0, 0, 1, which none stands for. A bone
// takes three vectors: bone 5 starts at _bones[15], and 768 hold 256 bones. Only fromCamera fills
// _lights and _canvasPoint, so a vertex part that doesn't call it leaves them unset. worldNormal
// uses cross products of the rows instead of an inverse, and the sign at its end turns the normal
// back when the mesh is mirrored.
const char VertexFunctions[] = R"(
#ifdef SKINNED
layout(location = 6) in uvec4 aBones;
layout(location = 7) in vec4 aWeights;
layout(std140) uniform BonesBlock { vec4 _bones[768]; };
mat3x4 _place()
{
    mat3x4 sum = mat3x4(0.0);
    for (int i = 0; i < 4; i++) {
        int bone = int(aBones[i]) * 3;
        sum += aWeights[i] * mat3x4(_bones[bone], _bones[bone + 1], _bones[bone + 2]);
    }
    vec4 none = vec4(0.0, 0.0, 0.0, 1.0);
    return mat3x4(sum[0] * _row0.x + sum[1] * _row0.y + sum[2] * _row0.z + none * _row0.w,
                  sum[0] * _row1.x + sum[1] * _row1.y + sum[2] * _row1.z + none * _row1.w,
                  sum[0] * _row2.x + sum[1] * _row2.y + sum[2] * _row2.z + none * _row2.w);
}
#else
mat3x4 _place() { return mat3x4(_row0, _row1, _row2); }
#endif

#ifdef CANVAS
out vec2 _canvasPoint;
#define aColor (aColor * 3.99993896)    // 65535 / 16384, see CanvasVertex
#endif

// Where the vertex is, seen from the camera along the axes of the world.
vec3 fromCamera()
{
    _lights = _lightList;
#ifdef CANVAS
    _canvasPoint = aPosition.xy;
#endif
    return vec4(aPosition, 1.0) * _place();
}
vec3 worldPosition(vec3 fromCamera) { return fromCamera + _CameraPosition.xyz; }
vec3 worldDirection(vec3 local) { return vec4(local, 0.0) * _place(); }
vec3 worldNormal()    // stays upright on a stretched or mirrored mesh
{
    mat3x4 m = _place();
    mat3 upright = mat3(cross(m[1].xyz, m[2].xyz), cross(m[2].xyz, m[0].xyz), cross(m[0].xyz, m[1].xyz));
    return normalize(aNormal * upright) * sign(dot(m[0].xyz, upright[0]));
}
vec4 worldTangent() { return vec4(normalize(worldDirection(aTangent.xyz)), aTangent.w); }
vec4 clipPosition(vec3 fromCamera) { return _ViewProjection * vec4(fromCamera, 1.0); }

// For full-screen passes, drawn with one triangle.
vec2 screenUv() { return aPosition.xy * 0.5 + 0.5; }
vec4 screenPosition() { return vec4(aPosition.xy, 1.0, 1.0); }
vec3 skyDirection() { return _FarMiddle.xyz + aPosition.x * _FarRight.xyz + aPosition.y * _FarUp.xyz; }
)";

// Whole numbers can't be interpolated, so _lights is flat, and its name and type must match the
// output in Vertex.
const char Fragment[] = "#define varying in\n" VIEW R"(
flat in uvec4 _lights;
out vec4 color;
)";

// With a softness of 10, a point 4 inside the left edge and far from the others gets 0.4; outside
// it gets 0. A softness of 0 is raised to 0.0001, which gives a hard edge without dividing by
// zero. Without CANVAS, constants take the place of the block, so canvasColor compiles either way.
// It returns colours multiplied by alpha: a picture and a tint with alpha 0.5 each give 0.25.
const char FragmentFunctions[] = R"(
#ifdef CANVAS
in vec2 _canvasPoint;
layout(std140) uniform CanvasBlock {
    vec4 _canvasClip;        // left, bottom, right, top
    vec4 _canvasLook;        // softness; z: 1 when the texture's colours are multiplied by alpha already; w: 1 for masks
};
float canvasClip()
{
    vec2 inside = min(_canvasPoint - _canvasClip.xy, _canvasClip.zw - _canvasPoint);
    vec2 share = clamp(inside / max(_canvasLook.xy, 0.0001), 0.0, 1.0);
    return share.x * share.y;
}
#else
const vec4 _canvasLook = vec4(0.0);
float canvasClip() { return 1.0; }
#endif

// For the blending One OneMinusSrcAlpha. Of a picture that cameras drew, the alpha is in its colours already.
vec4 canvasColor(vec4 picture, vec4 tint)
{
    if (_canvasLook.w > 0.5 && picture.a < 0.5)
        discard;
    picture.rgb *= mix(picture.a, 1.0, _canvasLook.z);
    return vec4(picture.rgb * tint.rgb * tint.a, picture.a * tint.a) * canvasClip();
}
)";

}
