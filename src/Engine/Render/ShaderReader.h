#pragma once

#include "Engine/Render/Shader.h"

namespace Zelk::Engine {

/// Reads a shader file; see docs/shaders.md.
class ShaderReader {
public:
    static std::shared_ptr<Shader> Read(std::string_view text, const std::string& file);

private:
    ShaderReader(std::string_view text, const std::string& file);

    void Line(std::string_view line);
    void Describe(std::string_view word, const std::vector<std::string_view>& rest);
    void DescribePass(std::string_view word, const std::vector<std::string_view>& rest);
    void Code(std::string_view line);
    std::string LineAfter() const;    // tells the compiler where the text goes on
    void Include(std::string_view name);
    void AddValue(std::string_view type, const std::vector<std::string_view>& rest);
    void AddTexture(const std::vector<std::string_view>& rest);
    void Finish();
    [[noreturn]] void Fail(const std::string& what) const;

    std::shared_ptr<Shader> _shader;
    std::string _common;                // of all passes
    std::string* _section = nullptr;    // the code being read
    int _line = 0;
};

}
