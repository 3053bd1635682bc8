#pragma once

/// Ends a program that hangs, so that who waits for its exit code gets one.
namespace Zelk::SelfTests::HardStop {

void After(double seconds);    // with exit code 1, unless the program ends before

}
