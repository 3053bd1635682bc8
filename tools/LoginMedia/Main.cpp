// Makes the videos and pictures of the login screens, from the figures and places of the sample world: LoginMedia OUT

#include "Subjects.h"

#include "Engine/Core/World.h"
#include "Engine/Render/Graphics.h"

#include <cstdio>
#include <exception>

int main(int count, char** arguments)
{
    using namespace Zelk::Engine;
    if (count != 2) {
        std::fputs("usage: LoginMedia OUT\n", stderr);
        return 2;
    }
    try {
        Graphics::Open(Graphics::Kind::OffScreen);
        LoginMedia::Films films(arguments[1]);
        for (const auto subject : {&LoginMedia::Backgrounds, &LoginMedia::Overlays, &LoginMedia::Classes}) {
            subject(films);
            World::Reset();
        }
        films.Finish();
        Graphics::Close();
        return 0;
    } catch (const std::exception& error) {
        std::fprintf(stderr, "LoginMedia: %s\n", error.what());
        return 1;
    }
}
