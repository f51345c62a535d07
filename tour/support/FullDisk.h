#pragma once

namespace tour {

// While one exists, nothing that this process writes into a file below its home folder finds room.
class FullDisk
{
public:
    FullDisk();
    ~FullDisk();
};

} // namespace tour
