#include <Tessary/TessaryReader.h>

// PLACEHOLDER: nothing is created yet.
int CreateTessaryInstance(int, ITessaryReader **)
{
    return 3;
}
int ReleaseTessaryInstance(int, ITessaryReader *)
{
    return 3;
}
