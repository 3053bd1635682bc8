/*
 * Registers plain text and raw bytes as assets; both are read whole and wrapped in Read, so that
 * the finishing step only hands over the pointer made there, and Bytes reports the content's size.
 */
#include "Engine/Assets/AssetKind.h"

namespace Zelk::Engine::Assets {

namespace {

const Kind<TextFile> texts({
    .Extensions = {".txt", ".tsv", ".ini", ".cfg", ".json"},
    .Read = [](File& file) -> Finish<TextFile> { return [made = std::make_shared<TextFile>(file.ReadText())] { return made; }; },
    .Bytes = [](const TextFile& file) { return file.Text.size(); },
});

const Kind<ByteFile> bytes({
    .Extensions = {".bytes"},
    .Read = [](File& file) -> Finish<ByteFile> { return [made = std::make_shared<ByteFile>(file.Read())] { return made; }; },
    .Bytes = [](const ByteFile& file) { return file.Bytes.size(); },
});

}

}
