#pragma once

#include <memory>

namespace testbed {

// Owns an object of OpenSSL: OpenSslPointer<X509, X509_free>.
template <auto Free>
struct OpenSslDeleter
{
    template <typename T>
    void operator()(T *object) const
    {
        Free(object);
    }
};
template <typename T, auto Free>
using OpenSslPointer = std::unique_ptr<T, OpenSslDeleter<Free>>;

} // namespace testbed
