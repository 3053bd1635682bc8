// For what lies on a canvas: `uv` of the picture, `part` from (0, 0) to (1, 1) over the piece of the texture that is shown.
void main()
{
    uv = aUv * _MainTex_ST.xy + _MainTex_ST.zw;
    part = (aUv - _Piece.xy) / _Piece.zw;
    tint = aColor;
    gl_Position = clipPosition(fromCamera());
}
