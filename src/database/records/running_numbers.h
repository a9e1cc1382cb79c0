// Running numbers, which keep hotspots and chapters in their order.
#pragma once

#include <vector>

inline constexpr int missingRunningNumber = -1;

// Makes the numbers ascend, and changes as few as it can: one that is too small moves between its neighbours.
// None stays equal to the avoided one. An NqException when the last would have more than five digits.
void NumberBetween(std::vector<int>& numbers, int avoided = 0);
