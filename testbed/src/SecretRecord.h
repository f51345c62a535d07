#pragma once

#include "Organisation.h"

#include <Testbed/Service.h>

#include <fstream>
#include <unordered_set>

namespace testbed {

// Lists the tokens, passwords, keys and signatures of requests and responses, so that a test can look for them in logs.
class SecretRecord
{
public:
    // From now on, into this file: one a line, each once.
    void writeTo(const std::string &file) { m_file.open(file); }
    bool isWanted() const { return m_file.is_open(); }

    void addFrom(const Request &request);
    void addFrom(const std::string &replyBody);
    void add(const std::string &secret);

private:
    void addFrom(const Json &value, const std::string &name);
    void addFromText(const std::string &text);

    std::ofstream m_file;
    std::unordered_set<std::string> m_written;
};

} // namespace testbed
