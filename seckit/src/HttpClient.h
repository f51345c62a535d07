#pragma once

#include "HttpResponse.h"

namespace zeddon {

constexpr char sdkVersion[] = "ZEDDON_WINDOWSV1.0.4.2_PRODUCT_IPV4";

struct Endpoint
{
    std::string host;
    int port = 0;
    bool usesTls = true;
    std::string path;
};

// A header line of `request` replaces the default line of the same name, or follows the default lines.
std::string gen_socket_data(const Endpoint &endpoint, const http_message &request);

// Posts JSON over a new IPv4 connection. Nothing when no usable response came; its status code is not examined.
std::optional<http_message> post(const Endpoint &endpoint, const http_message &request);

} // namespace zeddon
