#pragma once

#include <QString>

// Identifies this user's computer to the services, in 32 hexadecimal digits. It is stored in ".computerId" in the home
// folder.
QString GetComputerId();

// A random one.
QString NewComputerId();
