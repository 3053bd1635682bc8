// The ground of a map: four layers by their painted weights. With _ZELK_ZEMIN the layers have normals and masks too.
shader "ZELK/Arazi"
queue 2400    // behind what hides it
tag RenderType Opaque

// From the terrain.
texture _TerrainShape black
texture _TerrainPaint black
vector _TerrainCorner 0 0 0 0
vector _TerrainSize 1 1 1 2           // w: corners along a side
vector _TerrainTiles 0.25 0.25 0.25 0.25
vector _TerrainSmoothness 0 0 0 0
vector _TerrainMetallic 0 0 0 0
float _TerrainCoarseness 3
color _TerrainUsual 0.5 0.5 0.5 1     // of the first layer

// The layers. Masks: metallic, occlusion, height, smoothness.
texture _ZelkZRenk0 grey
texture _ZelkZRenk1 grey
texture _ZelkZRenk2 grey
texture _ZelkZRenk3 grey
texture _ZelkZNormal0 normal
texture _ZelkZNormal1 normal
texture _ZelkZNormal2 normal
texture _ZelkZNormal3 normal
texture _ZelkZMaske0 grey
texture _ZelkZMaske1 grey
texture _ZelkZMaske2 grey
texture _ZelkZMaske3 grey
vector _ZelkZVar 0 0 0 0              // which layers have a ground set
vector _ZelkZOlcek 1 1 1 1
vector _ZelkZNormalGuc 1 1 1 1
vector _ZelkZBoyut 0 0 0 0

// For all grounds.
float _ZelkZemin 0
float _ZelkZParallax 0                // 1: one shift, 2: followed in steps
float _ZelkZDerinlik 0                // metres between the highest and the lowest of a mask
float _ZelkZAdim 0
float _ZelkZGecis 0.18                // how softly layers meet
texture _ZelkZDetayNormal normal
float _ZelkZDetay 0
float _ZelkZDetayOlcek 1.7
float _ZelkZDetayMesafe 14
float _ZelkAraziVaryasyon 0.6         // light and dark patches, against repetition
float _ZelkAraziMakro 0.5             // warm and cool ones
float _ZelkAraziGurultu 48            // their size

keyword _ZELK_ZEMIN

pass Forward

common
varying vec3 place;
varying vec2 ground;    // from the corner of the terrain
#ifdef PLAIN_LIGHT
varying vec3 plainNormal, plainTint;
#endif

const vec3 Grey = vec3(0.299, 0.587, 0.114);

vec3 groundNormal()
{
    vec2 corners = (ground / _TerrainSize.xz * (_TerrainSize.w - 1.0) + 0.5) / _TerrainSize.w;
    vec2 slope = (textureLod(_TerrainShape, corners, 0.0).ba * 255.0 - 127.5) / 127.0;
    return normalize(vec3(slope.x, sqrt(max(1.0 - dot(slope, slope), 0.01)), slope.y));
}

// The first layer, seen from far above, gives the patches.
vec3 groundTint()
{
    float patches = dot(textureLod(_ZelkZRenk0, ground / max(_ZelkAraziGurultu, 1.0), 4.0).rgb - _TerrainUsual.rgb, Grey);
    return (1.0 + clamp(patches * 4.0, -0.3, 0.2) * _ZelkAraziVaryasyon)
           * (1.0 + vec3(0.16, 0.02, -0.12) * clamp(patches * 7.0, -1.0, 1.0) * _ZelkAraziMakro);
}

vertex
include Terrain
void main()
{
    place = fromCamera();
    ground = worldPosition(place).xz - _TerrainCorner.xz;

    // Farther away each second corner joins its neighbour, until the patch looks like one of the next size.
    float last = _TerrainSize.w - 1.0, size = worldDirection(vec3(1.0, 0.0, 0.0)).x;
    vec2 cell = _TerrainSize.xz / last;
    float step = round(size / cell.x / 16.0);
    vec2 fine = min(round(ground / cell), last);
    vec2 coarse = min(fine - mod(fine / step, 2.0) * step, last);
    float near = _TerrainCoarseness + 1.5, far = _TerrainCoarseness * 2.0;
    float joined = clamp((length(place.xz) / size - near) / max(far - near, 0.01), 0.0, 1.0);
    vec2 at = mix(fine, coarse, joined) * cell;
    place.xz += at - ground;
    place.y += mix(terrainCorner(fine), terrainCorner(coarse), joined);
    ground = at;
#ifdef PLAIN_LIGHT
    plainNormal = groundNormal();
    plainTint = groundTint();
#endif
    gl_Position = clipPosition(place);
}

fragment
include Lighting
include Fog

vec4 weights = vec4(0.0), tiles = vec4(0.0);

#ifdef _ZELK_ZEMIN
include Parallax

float sharpness = 0.0;    // the mip level of a picture that is one unit wide and has one pixel

vec4 lookAt(sampler2D picture, vec2 at, float tile)
{
    return textureLod(picture, at * tile, sharpness + log2(tile * float(textureSize(picture, 0).x)));
}

float heightBeside(vec2 shift)
{
    vec2 at = ground + shift;
    vec4 counts = weights * _ZelkZVar, heights = vec4(1.0);
    if (counts.x > 0.0) heights.x = lookAt(_ZelkZMaske0, at, tiles.x).b;
    if (counts.y > 0.0) heights.y = lookAt(_ZelkZMaske1, at, tiles.y).b;
    if (counts.z > 0.0) heights.z = lookAt(_ZelkZMaske2, at, tiles.z).b;
    if (counts.w > 0.0) heights.w = lookAt(_ZelkZMaske3, at, tiles.w).b;
    return dot(heights, weights);
}

// The last layer covers cliffs, where a picture laid on from above would be drawn out.
vec3 cliff(vec3 above, vec3 normal)
{
    vec3 shares = pow(abs(normal) * vec3(1.5, 1.0, 1.5), vec3(6.0));
    float up = place.y + _CameraPosition.y;
    return (texture(_ZelkZRenk3, vec2(ground.y, up) * tiles.w * 0.4).rgb * shares.x + above * shares.y
            + texture(_ZelkZRenk3, vec2(ground.x, up) * tiles.w * 0.4).rgb * shares.z) / dot(shares, vec3(1.0));
}
#endif

void main()
{
    vec2 share = ground / _TerrainSize.xz, at = ground;
    vec4 paint = textureLod(_TerrainPaint, share, 0.0);
#ifndef PLAIN_LIGHT
    ivec2 size = textureSize(_TerrainPaint, 0);
    paint.a = texelFetch(_TerrainPaint, min(ivec2(share * vec2(size)), size - 1), 0).a;    // holes have sharp corners
#endif
    if (paint.a < 0.5)
        discard;
    weights = vec4(max(1.0 - paint.r - paint.g - paint.b, 0.0), paint.rgb);
    tiles = _TerrainTiles * _ZelkZOlcek;
    Surface s;
#ifdef PLAIN_LIGHT
    s.normal = plainNormal;
    vec3 tint = plainTint;
#else
    s.normal = groundNormal();
    vec3 tint = groundTint();
#endif

#ifdef _ZELK_ZEMIN
    float distance = length(place), close = clamp(1.0 - distance / max(_ZelkZDetayMesafe, 0.1), 0.0, 1.0);
    sharpness = 0.5 * log2(max(length(dFdx(ground)) * length(dFdy(ground)), 1e-12));
    if (_ZelkZParallax > 0.5 && close > 0.0) {
        vec3 way = place / distance;
        float facing = max(-dot(way, s.normal), 0.0), depth = _ZelkZDerinlik * min(close * 3.0, 1.0);
        at += parallaxShift((way + s.normal * facing).xz / (facing + 0.25) * depth, _ZelkZParallax > 1.5 ? _ZelkZAdim * (0.4 + 0.6 * close) : 0.0);
    }
#endif

    vec3 c0 = texture(_ZelkZRenk0, at * tiles.x).rgb, c1 = texture(_ZelkZRenk1, at * tiles.y).rgb;
    vec3 c2 = texture(_ZelkZRenk2, at * tiles.z).rgb, c3 = texture(_ZelkZRenk3, at * tiles.w).rgb;

    // What lies higher shows first where layers meet. Without a mask that is what is lighter.
    vec4 heights = vec4(dot(c0, Grey), dot(c1, Grey), dot(c2, Grey), dot(c3, Grey));
#ifdef _ZELK_ZEMIN
    c3 = cliff(c3, s.normal);
    vec4 m0 = texture(_ZelkZMaske0, at * tiles.x), m1 = texture(_ZelkZMaske1, at * tiles.y);
    vec4 m2 = texture(_ZelkZMaske2, at * tiles.z), m3 = texture(_ZelkZMaske3, at * tiles.w);
    heights = mix(heights, vec4(m0.b, m1.b, m2.b, m3.b) * 2.0 - 0.6, _ZelkZVar);
#endif
    vec4 rise = (weights + heights * 0.35 + 0.5) * step(0.004, weights);
    float top = max(max(rise.x, rise.y), max(rise.z, rise.w));
    weights = max(rise - top + (_ZelkZemin > 0.5 ? max(_ZelkZGecis, 0.02) : 0.4), 0.0) * weights;
    weights /= dot(weights, vec4(1.0));

    s.albedo = (c0 * weights.x + c1 * weights.y + c2 * weights.z + c3 * weights.w) * tint;
    s.metallic = dot(_TerrainMetallic, weights);
    s.smoothness = dot(_TerrainSmoothness, weights);
    s.emission = vec3(0.0);

#ifdef _ZELK_ZEMIN
    vec4 on = weights * _ZelkZVar * _ZelkZemin, mask = m0 * on.x + m1 * on.y + m2 * on.z + m3 * on.w;
    float plain = 1.0 - dot(on, vec4(1.0));
    s.metallic = s.metallic * plain + mask.r;
    s.smoothness = s.smoothness * plain + mask.a;
    s.albedo *= 0.6 + 0.4 * (mask.g + plain);
    vec4 strong = on * _ZelkZNormalGuc;
    vec2 bump = (texture(_ZelkZNormal0, at * tiles.x).xy * 2.0 - 1.0) * strong.x
                + (texture(_ZelkZNormal1, at * tiles.y).xy * 2.0 - 1.0) * strong.y
                + (texture(_ZelkZNormal2, at * tiles.z).xy * 2.0 - 1.0) * strong.z
                + (texture(_ZelkZNormal3, at * tiles.w).xy * 2.0 - 1.0) * strong.w;
    bump += (texture(_ZelkZDetayNormal, at * _ZelkZDetayOlcek).xy * 2.0 - 1.0) * _ZelkZDetay * close;
    s.normal = normalize(s.normal + vec3(bump.x, 0.0, bump.y));
#endif
    color = vec4(withFog(litColor(s, place), place), 1.0);
}
