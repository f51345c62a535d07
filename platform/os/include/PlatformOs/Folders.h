#pragma once

#include <PlatformOs/Export.h>

#include <string>

// Where the running program lies and where it may write. Strings are UTF-8, folders carry no separator at their end.
namespace os {

// The file of the running program, also when a library asks.
PLATFORMOS_API std::string programFile();

// The folder of that file; shipped data is read from here.
PLATFORMOS_API std::string programFolder();

// The folder for logs, dumps and settings: the program folder when it is writable, else userDataFolder(). An installed
// program never writes beside itself: what root or the owner left there would reach the others, and end with an update.
// DORVIK_WRITABLE_FOLDER overrides it; tests rely on that.
PLATFORMOS_API std::string writableFolder();

// The settings file of that name: the one in config/ of the writable folder, else the shipped one. Empty when there is
// neither.
PLATFORMOS_API std::string settingsFile(const std::string &name);

// The user's data folder for this product, created with mode 0700.
PLATFORMOS_API std::string userDataFolder();

// For sockets and locks of one login session: private to the user and gone after the session.
PLATFORMOS_API std::string runtimeFolder();

PLATFORMOS_API std::string documentsFolder();

// The CA certificates that the system trusts, as one PEM file.
PLATFORMOS_API std::string systemCertificateFile();

// Creates a folder and its parents. Returns whether it exists afterwards.
PLATFORMOS_API bool makeFolder(const std::string &path, unsigned mode = 0755);

// Reads a whole file. False leaves `content` as it was.
PLATFORMOS_API bool readFile(const std::string &path, std::string &content);

// Replaces a file atomically: a failure leaves the old file.
PLATFORMOS_API bool replaceFile(const std::string &path, const std::string &content, unsigned mode = 0644);

} // namespace os
