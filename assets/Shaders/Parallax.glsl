// Gives flat ground depth: the eye meets what lies lower a little further on. The shader brings this function, 0 .. 1:
float heightBeside(vec2 shift);

// How much further on; `deepest` is that for height 0. Without steps it is a guess from one look.
vec2 parallaxShift(vec2 deepest, float steps)
{
    float above = 1.0 - heightBeside(vec2(0.0));
    if (steps < 1.0)
        return deepest * above * 0.6;
    float depth = 0.0, before = above;
    for (int i = 0; i < 64 && above > 0.0 && depth < 1.0; i++) {
        before = above;
        depth += 1.0 / steps;
        above = 1.0 - heightBeside(deepest * depth) - depth;
    }
    return deepest * max(depth + above / max(before - above, 0.0001) / steps, 0.0);
}
