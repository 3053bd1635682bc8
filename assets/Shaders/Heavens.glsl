// What both skies have: stars, sun and moon, mountains.

vec3 stars(vec3 way, float cells, float share)
{
    vec3 cell = floor(way * cells), star = fract(sin(cell * 12.9898 + cell.yzx * 78.233 + cell.zxy * 37.719) * 43758.5453);
    float away = length(fract(way * cells) - 0.3 - 0.4 * star);
    return mix(vec3(0.75, 0.85, 1.0), vec3(1.0, 0.92, 0.8), star.z) * smoothstep(0.2, 0.02, away) * step(star.x, share) * star.y
           * smoothstep(0.02, 0.25, way.y);
}

// `near`: the cosine of the angle to it.
float sunDisc(float near) { return smoothstep(0.99955, 0.9998, near) + 0.35 * pow(near, 350.0) + 0.12 * pow(near, 24.0); }
float moonDisc(float near) { return smoothstep(0.99925, 0.9994, near) + 0.16 * pow(near, 260.0); }

float ridge(vec2 way, float seed)    // 0 .. 1, around the horizon
{
    vec4 waves = abs(sin(vec4(dot(way, vec2(2.3, 3.9)), dot(way, vec2(-7.1, 5.2)), dot(way, vec2(13.7, 11.3)), dot(way, vec2(-31.0, 27.0)))
                         + seed * vec4(1.0, 2.3, 3.1, 4.7)));
    return dot(1.0 - waves, vec4(0.5, 0.27, 0.15, 0.08));
}

// How high a range reaches; `near` is 0 for the farthest and 1 for the nearest.
float rangeHeight(vec2 way, float near) { return (1.0 - 0.56 * near) * (0.25 + 0.75 * ridge(way, 1.7 + near * 9.0)); }
