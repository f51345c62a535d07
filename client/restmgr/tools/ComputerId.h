#pragma once

#include <QString>

// Names this user's computer to the services, in 32 hexadecimal digits. The file ".computerId" in the home folder keeps
// it.
QString GetComputerId();

// A random one.
QString NewComputerId();
