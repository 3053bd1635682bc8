// The clear sky with sun, moon and stars, and the mountains before it. Alpha: what they leave open.
shader "Hidden/Weather/Sky"

include Weather
texture _CameraDepthTexture white
texture _CloudShapes grey

pass Sky
test Always
write Off
cull Off

vertex
include ScreenVertex

fragment
include Depth
include Weather
include Heavens
varying vec2 uv;

// Each range nearer, lower and darker; mist lies at its feet, and the light models its flanks.
vec4 withMountains(vec4 sky, vec3 way, vec3 fog, float near)
{
    vec2 around = way.xz / max(length(way.xz), 0.0001), beside = vec2(around.y, -around.x);
    float reach = _WeatherLook.w, high = reach * rangeHeight(around, near);
    if (way.y > high + 0.004)
        return sky;
    float turn = atan(around.x, around.y) / 6.2831853;
    vec2 rock = textureLod(_CloudShapes, vec2(turn * 9.0 + near * 0.37, way.y * 1.8), 0.0).rg - 0.5;
    high += rock.y * 0.004;
    float below = max(high - way.y, 0.0);
    vec2 spur = around + beside * (rock.x * 2.4 + rock.y * 0.9) * below;
    float wide = 0.006 + below * 0.3;
    float slope = (rangeHeight(spur + beside * wide, near) - rangeHeight(spur - beside * wide, near)) / wide;
    float light = clamp(0.5 - (slope * 0.13 + rock.x * 0.5 + rock.y * 0.6) * clamp(4.0 * dot(beside, toSun().xz), -1.0, 1.0), 0.0, 1.0);
    vec3 stone = mix(_AmbientSky.rgb * 0.3, _AmbientSky.rgb * 0.34 + _LightColors[0].rgb * vec3(0.15, 0.18, 0.15), light);
    float clear = (0.5 + 0.3 * near) * clamp(way.y / max(reach * (0.7 - 0.3 * near), 0.001), 0.0, 1.0);
    vec3 flank = mix(fog, sqrt(stone) * (1.0 - 0.45 * _WeatherLook.x), clear);
    return mix(sky, vec4(flank, 0.0), clamp((high - way.y) * _ScreenSize.y * 0.8, 0.0, 1.0));
}

void main()
{
    vec3 way = normalize(farAt(uv)), fog = horizonFog(way), sky = skyGradient(way);
    float night = _WeatherLook.x, near = clamp(dot(way, toSun()), 0.0, 1.0);
    sky = mix(sky, flared(sky, way), 0.75);
    sky = mix(sky, fog, max(exp(-abs(way.y) * 22.0), _WeatherLook.y * exp(-abs(way.y) * 4.0)));
    if (night > 0.0) {
        float band = exp(-pow(abs(dot(way, vec3(0.62, -0.5, 0.6))) * 4.5, 2.0)) * smoothstep(0.03, 0.3, way.y);
        float dust = textureLod(_CloudShapes, way.xz * 0.45 + way.y * 0.3, 0.0).r;
        vec3 sparks = stars(way, 80.0, 0.1) * 1.4 + stars(way, 190.0, 0.08 + band * 0.4) * 0.8;
        float seas = 1.12 - 0.62 * textureLod(_CloudShapes, (way.xy + way.zz) * 3.0, 0.0).r;
        sky += night * (sparks + vec3(0.075, 0.07, 0.11) * band * dust
                        + vec3(0.95, 0.97, 1.05) * (moonDisc(near) * (near > 0.9992 ? seas : 1.0) + 0.05 * pow(near, 20.0)));
    }
    sky += _WeatherFlare.rgb * (sunDisc(near) + 2.0 * smoothstep(0.9997, 0.99985, near)) * (1.0 - night);

    color = vec4(sky, 1.0);
    if (_WeatherLook.w > 0.0 && way.y < _WeatherLook.w)
        color = withMountains(withMountains(withMountains(color, way, fog, 0.0), way, fog, 0.5), way, fog, 1.0);
}
