#pragma once
// For benchmarks: how often memory was taken, on this thread.

#include <cstddef>

size_t Allocations();
