/*
 * Builds a GL program from vertex and fragment text: both stages are compiled behind a version
 * head, linked, then given their texture units and uniform block bindings. Compile and link logs
 * pass through a step that turns line numbers of the joined text back into file and line. Make and
 * Free call GL, so a context must be current. A failed step returns a program whose name is 0 but
 * which still carries its _otherwise handle.
 */
#include "Engine/Render/Device/GlProgram.h"

#include "Base/Log.h"
#include "Base/Numbers.h"
#include "Base/Text.h"

#include <epoxy/gl.h>

#include <string>
#include <vector>

namespace Zelk::Engine::Device {

namespace {

constexpr std::string_view DesktopHead = "#version 330 core\n";
// ES has no default precision for float in fragment shaders, nor for sampler2DShadow, so using
// them without these lines would not compile.
constexpr std::string_view PhoneHead =
    "#version 300 es\n"
    "precision highp float;\nprecision highp int;\nprecision highp sampler2D;\nprecision highp sampler2DShadow;\n";

std::vector<std::string_view> Names(std::string_view zeroEnded) { return Base::Split(zeroEnded, '\0', true); }

/// Drivers write "0:20015(3): error" or "ERROR: 0:20015: ...": line 15 of the second file.
std::string WithFiles(std::string_view log, const std::vector<std::string_view>& files)
{
    std::string told;
    for (std::string_view line : Base::SplitLines(log)) {
        if (Base::IsBlank(line))
            continue;
        const size_t colon = line.find("0:"), first = colon + 2;
        // "0:20015(3): error" gives first 2 and end 7: the number is 20015 and "(3): error" is
        // kept. Digits that run to the end of the line give npos, hence the min.
        const size_t end = std::min(line.find_first_not_of("0123456789", first), line.size());
        const auto place = colon == line.npos ? std::nullopt : Base::ParseUInt(line.substr(first, end - first));
        if (place && *place / LinesInFile < files.size())
            told += Base::Format("\n{0}:{1}{2}", files[*place / LinesInFile], *place % LinesInFile, line.substr(end));
        else
            told.append("\n").append(line);
    }
    return told;
}

GLuint Compile(GLenum stage, std::string_view head, std::string_view text, const std::vector<std::string_view>& files)
{
    const GLuint shader = glCreateShader(stage);
    // The head comes first because #version must precede all other code. Lengths are passed along,
    // so neither text needs a closing zero.
    const char* pieces[] = {head.data(), text.data()};
    const GLint lengths[] = {GLint(head.size()), GLint(text.size())};
    glShaderSource(shader, 2, pieces, lengths);
    glCompileShader(shader);
    GLint done = 0;
    glGetShaderiv(shader, GL_COMPILE_STATUS, &done);
    if (done)
        return shader;
    char log[4096];
    GLsizei length = 0;
    glGetShaderInfoLog(shader, sizeof(log), &length, log);
    Base::Log::Error("shader does not compile:{0}", WithFiles({log, size_t(length)}, files));
    glDeleteShader(shader);
    return 0;
}

}

GlProgram GlProgram::Make(bool es, std::string_view vertex, std::string_view fragment, std::string_view textures,
                          std::string_view files, Handle otherwise)
{
    GlProgram program;
    program._otherwise = otherwise;
    const auto fileNames = Names(files);
    const std::string_view head = es ? PhoneHead : DesktopHead;
    const GLuint first = Compile(GL_VERTEX_SHADER, head, vertex, fileNames);
    const GLuint second = first ? Compile(GL_FRAGMENT_SHADER, head, fragment, fileNames) : 0;
    // This covers a failure of either stage; glDeleteShader ignores 0.
    if (!second) {
        glDeleteShader(first);
        return program;
    }

    const GLuint name = glCreateProgram();
    glAttachShader(name, first);
    glAttachShader(name, second);
    glLinkProgram(name);
    // Attached shaders are only marked here and go away with the program.
    glDeleteShader(first);
    glDeleteShader(second);
    GLint done = 0;
    glGetProgramiv(name, GL_LINK_STATUS, &done);
    if (!done) {
        char log[4096];
        GLsizei length = 0;
        glGetProgramInfoLog(name, sizeof(log), &length, log);
        Base::Log::Error("shader does not link:{0}", WithFiles({log, size_t(length)}, fileNames));
        glDeleteProgram(name);
        return program;
    }

    // glUniform1i writes to the program in use, and this one stays in use after the return.
    glUseProgram(name);
    // Units follow the order of the names, from 0. A name the linker dropped has location -1,
    // which glUniform1i ignores, but it still takes up its unit.
    for (std::string_view texture : Names(textures))
        glUniform1i(glGetUniformLocation(name, std::string(texture).c_str()), program._textures++);
    GLuint binding = 0;
    // The binding grows even when a block is absent, so CanvasBlock is at 3 in every program, with
    // or without BonesBlock.
    for (const char* block : {"ViewBlock", "MaterialBlock", "BonesBlock", "CanvasBlock"}) {
        const GLuint index = glGetUniformBlockIndex(name, block);
        if (index != GL_INVALID_INDEX)
            glUniformBlockBinding(name, index, binding);
        binding++;
    }
    program._name = name;
    return program;
}

void GlProgram::Free()
{
    glDeleteProgram(_name);
    *this = {};
}

}
