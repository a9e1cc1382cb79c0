// Work in a process of its own, for what several programs do at the same time.
#pragma once

#include <functional>
#include <sys/types.h>

pid_t StartProcess(const std::function<void()>& work);
bool WaitForSuccess(pid_t process);  // false when the work threw
