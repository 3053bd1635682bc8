/*
 * Reads the plain field types, which the templates in the header reach through overloads of
 * ReadField when they walk records, lists and maps. Each overload takes its numbers from the
 * FieldReader, stating how few and how many it accepts, and then fills the value.
 */
#include "Engine/Assets/ReadFields.h"

namespace Zelk::Engine {

void ReadField(FieldReader& in, bool& value)
{
    const std::string_view text = in.Text();
    if (text != "true" && text != "false")
        in.Fail(Base::Format("'{0}' is neither true nor false", text));
    value = text == "true";
}

void ReadField(FieldReader& in, float& value) { value = float(in.Number()); }
void ReadField(FieldReader& in, double& value) { value = in.Number(); }
void ReadField(FieldReader& in, std::string& value) { value = in.Text(); }
void ReadField(FieldReader& in, Color& value) { value = in.ReadColor(); }

void ReadField(FieldReader& in, Vec2& value)
{
    float parts[2];
    const int count = in.Numbers(parts, 1, 2);
    // With one number, count - 1 is 0 and both parts are the same.
    value = {parts[0], parts[count - 1]};
}

void ReadField(FieldReader& in, Vec3& value)
{
    float parts[3];
    const int count = in.Numbers(parts, 1, 3);
    if (count == 2)
        in.Fail("one number or three are expected");
    // One number gives the indices 0, 0, 0 and three give 0, 1, 2. Two would give 0, 0, 1, hence
    // the refusal above.
    value = {parts[0], parts[(count - 1) / 2], parts[count - 1]};
}

void ReadField(FieldReader& in, Vec4& value)
{
    float parts[4];
    in.Numbers(parts, 4, 4);
    value = {parts[0], parts[1], parts[2], parts[3]};
}

void ReadField(FieldReader& in, Quat& value)
{
    float angles[3];
    in.Numbers(angles, 3, 3);
    value = Quat::Euler(angles[0], angles[1], angles[2]);
}

void ReadField(FieldReader& in, Rect& value)
{
    float parts[4];
    in.Numbers(parts, 4, 4);
    value = {parts[0], parts[1], parts[2], parts[3]};
}

void ReadField(FieldReader& in, Bounds& value)
{
    float parts[6];
    in.Numbers(parts, 6, 6);
    // The text holds the full size, but Bounds is built from half of it: a size of 2 4 6 is stored
    // as 1 2 3.
    value = {{parts[0], parts[1], parts[2]}, Vec3{parts[3], parts[4], parts[5]} * 0.5f};
}

}
