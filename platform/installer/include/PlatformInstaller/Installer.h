#pragma once

#include <PlatformInstaller/Export.h>

#include <QString>

// Checks and starts the installer of an update. Any thread may call.
//
// An installer is an executable followed by a detached CMS signature of it (DER), the signature's length as eight
// decimal digits, and the marker "DORVIKSG". The script `sign-installer` makes one.
namespace installer {

// Whether the file was signed with the key of exactly this certificate (a PEM file), which must be valid today.
// False without a certificate.
PLATFORMINSTALLER_API bool isSignedBy(const QString &file, const QString &publisherCertificateFile);

// Checks the signature, then runs the file as an independent process, without a shell. `file` is an absolute path in a
// folder that only the user can write. False if it was not started.
PLATFORMINSTALLER_API bool start(const QString &file, const QString &publisherCertificateFile);

} // namespace installer
