// Where the clouds are. Needs the weather's values and "_CloudShapes".

const float CloudTile = 9000.0;    // metres

vec2 drifted(vec2 world) { return world - _WeatherDrift.xy * _Time.x; }

// 0 outside a heap, 1 in the middle of a large one.
float heapAt(vec2 world, float cover)
{
    return clamp((textureLod(_CloudShapes, drifted(world) / CloudTile, 0.0).r - (0.9 - cover * 0.72)) * 2.6, 0.0, 1.0);
}

// How far it is to a layer at that height, over a world that is round enough to end it.
float toLayer(vec3 way, float height) { return height / (sqrt(way.y * way.y + 0.006) + way.y) * 2.0; }

// Clouds sink into the fog with distance. Colours are multiplied by alpha.
vec4 hazed(vec4 cloud, vec3 fog, vec3 sky, float distance, float up)
{
    float haze = 1.0 - exp(-distance * _WeatherLook.z / 9000.0);
    return vec4(mix(cloud.rgb, mix(fog, sky, 0.5) * cloud.a, haze), cloud.a) * smoothstep(0.0, 0.07, up);
}
