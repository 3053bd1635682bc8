// How much of a pixel a glyph covers. `uv` counts pixels of the atlas; look: where in the field the edge lies, and how far it
// is blurred, or, below 0, the edge of the letter that this is the outline of. Small text is looked at in four places of each pixel: a stroke may be thinner than one.
float glyphCoverage(vec2 uv, vec2 look)
{
    vec2 across = dFdx(uv), up = dFdy(uv), size = vec2(textureSize(_Glyphs, 0));
    float step = max(length(across), length(up)) / 16.0;    // how the field changes from pixel to pixel
    float sharp = 1.0 / max(step * 0.5, look.y);
    float edge = look.x - step * 0.1;                       // thin strokes would look paler than they are
    if (look.y < 0.0)                                       // an outline of less than a pixel would only soil its letter
        edge = min(edge, max(-look.y - step * 0.9, step * 0.25));
    float sum = 0.0;
    int places = look.x > 0.001 ? 4 : 0;    // drawn in software, a loop of none is skipped and an 'if' is not
    for (int i = 0; i < places; i++) {
        vec2 at = vec2(i < 2 ? -0.25 : 0.25, i == 0 || i == 3 ? -0.25 : 0.25);
        float field = textureLod(_Glyphs, (uv + across * at.x + up * at.y) / size, 0.0).a;
        sum += clamp((field - edge) * sharp + 0.5, 0.0, 1.0);
    }
    return sum * 0.25;
}
