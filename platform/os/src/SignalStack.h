#pragma once

namespace os {

// Lets the calling thread run a signal handler when its own stack is full. The stack is freed when the thread ends.
void installSignalStack();

} // namespace os
