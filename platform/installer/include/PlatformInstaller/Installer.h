#pragma once

#include <PlatformInstaller/Export.h>

#include <QString>

// Checks and starts the installer of an update. Any thread may call.
//
// An installer is an executable with the line "DORVIK-VERSION 2.3.0" at its end, followed by a detached CMS signature
// of both (DER), the signature's length as eight decimal digits, and the marker "DORVIKSG". The script `sign-installer`
// makes one.
namespace installer {

// Whether the file is a certificate that is valid today. Without one, no installer is an update.
PLATFORMINSTALLER_API bool isPublisherValid(const QString &publisherCertificateFile);

// Whether the file was signed with the key of exactly this certificate (a PEM file), which must be valid today, and
// installs a version above `runningVersion`: an old release has a valid signature too. False without a certificate.
PLATFORMINSTALLER_API bool isUpdate(const QString &file, const QString &publisherCertificateFile,
                                    const QString &runningVersion);

// If the file is an update, runs it as an independent process, without a shell. `file` is an absolute path in a folder
// that only the user can write. False if it was not started.
PLATFORMINSTALLER_API bool start(const QString &file, const QString &publisherCertificateFile,
                                 const QString &runningVersion);

} // namespace installer
