// The layer's calls have plain names that programs and the libraries above link to. All else in the
// layer stays hidden, so that a program's own classes never meet ours.
#pragma once

// clang-format off
#define LAYER_CALLS_BEGIN _Pragma("GCC visibility push(default)") extern "C" {
#define LAYER_CALLS_END } _Pragma("GCC visibility pop")
// clang-format on
