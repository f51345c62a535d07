#pragma once

#include <Testbed/Export.h>

#include <memory>
#include <string>
#include <vector>

namespace testbed {

// A camera that programs find on the local network. It listens on fixed UDP ports, so a test enters a network of its
// own first. Thread-safe.
class TESTBED_API LanCamera
{
public:
    static constexpr int port = 9999;
    static constexpr char user[] = "admin";
    static constexpr char keyText[] = "key of the yard"; // what a successful login returns

    // `key` and `iv` encipher what concerns its users, 16 bytes each.
    LanCamera(std::string key, std::string iv, std::string password);
    ~LanCamera();

    std::string password() const;

    // The requests so far as JSON, oldest first.
    std::vector<std::string> requests() const;

    // Sends these texts, one datagram each, whenever a request of this kind comes. An empty text stands for a datagram
    // that cannot be deciphered.
    void setReplies(int request, std::vector<std::string> texts);

    // Sends a text to everybody who listens for notices.
    void sendNotice(const std::string &text);

private:
    struct Parts;
    std::unique_ptr<Parts> m_parts;
};

} // namespace testbed
