#pragma once

#include <PlatformOs/Folders.h>

#include <gtest/gtest.h>

#include <string>

// The files of config/, as this test's own program would find them.
inline std::string configFile(const std::string &name)
{
    return os::writableFolder() + "/config/" + name;
}

inline void writeConfigFile(const std::string &name, const std::string &content)
{
    os::makeFolder(os::writableFolder() + "/config");
    ASSERT_TRUE(os::replaceFile(configFile(name), content));
}

inline std::string contentOf(const std::string &file)
{
    std::string content = "(no file)";
    os::readFile(file, content);
    return content;
}
