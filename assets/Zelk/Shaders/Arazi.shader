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

vertex
include Terrain
varying vec3 place;
varying vec2 ground;    // from the corner of the terrain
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
    gl_Position = clipPosition(place);
}

fragment
include Lighting
include Fog
varying vec3 place;
varying vec2 ground;

const vec3 Grey = vec3(0.299, 0.587, 0.114);

void main()
{
    vec2 share = ground / _TerrainSize.xz;
    ivec2 size = textureSize(_TerrainPaint, 0);
    if (texelFetch(_TerrainPaint, min(ivec2(share * vec2(size)), size - 1), 0).a < 0.5)    // holes have sharp edges
        discard;
    vec3 paint = texture(_TerrainPaint, share).rgb;
    vec4 weights = vec4(max(1.0 - paint.r - paint.g - paint.b, 0.0), paint);
    vec4 tiles = _TerrainTiles * _ZelkZOlcek;
    vec2 corners = (ground / _TerrainSize.xz * (_TerrainSize.w - 1.0) + 0.5) / _TerrainSize.w;
    vec2 slope = (texture(_TerrainShape, corners).ba * 255.0 - 127.5) / 127.0;

    vec3 c0 = texture(_ZelkZRenk0, ground * tiles.x).rgb, c1 = texture(_ZelkZRenk1, ground * tiles.y).rgb;
    vec3 c2 = texture(_ZelkZRenk2, ground * tiles.z).rgb, c3 = texture(_ZelkZRenk3, ground * tiles.w).rgb;

    // What is lighter lies higher: it shows first where layers meet.
    vec4 heights = vec4(dot(c0, Grey), dot(c1, Grey), dot(c2, Grey), dot(c3, Grey));
#ifdef _ZELK_ZEMIN
    vec4 m0 = texture(_ZelkZMaske0, ground * tiles.x), m1 = texture(_ZelkZMaske1, ground * tiles.y);
    vec4 m2 = texture(_ZelkZMaske2, ground * tiles.z), m3 = texture(_ZelkZMaske3, ground * tiles.w);
    heights = mix(heights, vec4(m0.b, m1.b, m2.b, m3.b), _ZelkZVar);
#endif
    vec4 rise = weights + heights * 0.35 * step(0.004, weights);
    float top = max(max(rise.x, rise.y), max(rise.z, rise.w));
    weights = max(rise - top + max(_ZelkZGecis, 0.02) * 1.6, 0.0) * step(0.004, weights);
    weights /= dot(weights, vec4(1.0));

    Surface s;
    s.albedo = c0 * weights.x + c1 * weights.y + c2 * weights.z + c3 * weights.w;
    s.normal = normalize(vec3(slope.x, sqrt(max(1.0 - dot(slope, slope), 0.01)), slope.y));
    s.metallic = dot(_TerrainMetallic, weights);
    s.smoothness = dot(_TerrainSmoothness, weights);
    s.emission = vec3(0.0);

    // The first layer, seen from far above, gives the patches.
    float patches = dot(textureLod(_ZelkZRenk0, ground / max(_ZelkAraziGurultu, 1.0), 3.0).rgb - _TerrainUsual.rgb, Grey);
    s.albedo *= 1.0 + clamp(patches * 4.0, -0.3, 0.2) * _ZelkAraziVaryasyon;
    s.albedo *= 1.0 + vec3(0.16, 0.02, -0.12) * clamp(patches * 7.0, -1.0, 1.0) * _ZelkAraziMakro;

#ifdef _ZELK_ZEMIN
    vec4 on = _ZelkZVar * _ZelkZemin;
    vec4 mask = m0 * weights.x * on.x + m1 * weights.y * on.y + m2 * weights.z * on.z + m3 * weights.w * on.w;
    float sets = dot(weights, on);
    s.metallic = mix(s.metallic, mask.r, sets);
    s.smoothness = mix(s.smoothness, mask.a, sets);
    s.albedo *= mix(1.0, 0.5 + 0.5 * mask.g / max(sets, 0.001), sets);
    vec4 strong = weights * on * _ZelkZNormalGuc;
    vec2 bump = (texture(_ZelkZNormal0, ground * tiles.x).xy * 2.0 - 1.0) * strong.x
                + (texture(_ZelkZNormal1, ground * tiles.y).xy * 2.0 - 1.0) * strong.y
                + (texture(_ZelkZNormal2, ground * tiles.z).xy * 2.0 - 1.0) * strong.z
                + (texture(_ZelkZNormal3, ground * tiles.w).xy * 2.0 - 1.0) * strong.w;
    float close = clamp(1.0 - length(place) / max(_ZelkZDetayMesafe, 0.1), 0.0, 1.0);
    bump += (texture(_ZelkZDetayNormal, ground * _ZelkZDetayOlcek).xy * 2.0 - 1.0) * _ZelkZDetay * close;
    s.normal = normalize(s.normal + vec3(bump.x, 0.0, bump.y));
#endif
    color = vec4(withFog(litColor(s, place), place), 1.0);
}
