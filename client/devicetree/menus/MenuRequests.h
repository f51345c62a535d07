#pragma once

#include <functional>
#include <vector>

class RequestGuard;

// Asks the service on a worker. The result shows the response, on the GUI thread.
using MenuRequest = std::function<std::function<void()>()>;

// Sends what a menu asks the service, side by side. Handles events until the responses are shown, but only for a
// moment: then the menu opens with what is known, and the others change it when they come. All end with `guard`.
void sendMenuRequests(const RequestGuard &guard, const std::vector<MenuRequest> &requests);
