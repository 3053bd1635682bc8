// The shape of the terrain: TerrainData::ShapeTexture. Points are counted from its corner.
float terrainCorner(vec2 corner)    // height there, by its number
{
    vec4 shape = texelFetch(_TerrainShape, ivec2(corner), 0);
    return (shape.r * 65280.0 + shape.g * 255.0) / 65535.0 * _TerrainSize.y;
}

float terrainHeight(vec2 place)    // smooth between corners
{
    vec2 last = vec2(_TerrainSize.w - 1.0);
    vec2 at = clamp(place / _TerrainSize.xz, 0.0, 0.9999) * last;
    vec2 corner = floor(at), part = at - corner;
    float low = mix(terrainCorner(corner), terrainCorner(corner + vec2(1.0, 0.0)), part.x);
    float high = mix(terrainCorner(corner + vec2(0.0, 1.0)), terrainCorner(corner + vec2(1.0)), part.x);
    return mix(low, high, part.y);
}
