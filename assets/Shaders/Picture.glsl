// A picture shown much smaller than it is gets looked at in four places of each pixel, so that nothing of it flickers.
// Where `wanted` is false, nothing is looked up.
vec4 shownPicture(vec2 uv, bool wanted)
{
    vec2 across = dFdx(uv), up = dFdy(uv), size = vec2(textureSize(_MainTex, 0));
    vec2 pixels = max(vec2(length(across * size), length(up * size)), 1.0);    // of the picture, for one of the screen
    vec2 aside = min((pixels - 1.0) / (2.0 * pixels), 0.25);
    float most = max(pixels.x, pixels.y), lod = max(log2(most * 0.5), 0.0);
    int places = !wanted ? 0 : most > 1.1 ? 4 : 1;
    vec4 sum = vec4(0.0);
    for (int i = 0; i < places; i++) {
        vec2 at = places == 1 ? vec2(0.0) : aside * vec2(i < 2 ? -1.0 : 1.0, i == 0 || i == 3 ? -1.0 : 1.0);
        vec4 seen = textureLod(_MainTex, uv + across * at.x + up * at.y, lod);
        sum += vec4(seen.rgb * mix(seen.a, 1.0, _canvasLook.z), seen.a);
    }
    float count = float(max(places, 1));
    return vec4(sum.rgb / (_canvasLook.z > 0.5 ? count : max(sum.a, 0.0001)), sum.a / count);
}
