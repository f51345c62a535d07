/*
 * Hands out the plugin object, which in turn makes and deletes recorders of the one type
 * WJ2_RECORDER_ID; whoever gets an object gives it back through the matching release function.
 */
#include "CWJ3Cathold.h"
#include "Results.h"

namespace {

class CWJ2PluginCathold final : public IWJ2Plugin
{
public:
    int IsTypeSupported(uint32_t type) override { return type == WJ2_RECORDER_ID ? Success : Unsupported; }
    int Reserved(int) override { return Success; }

    int CreateInstance(uint32_t type, uint32_t, IWJ2Recorder **recorder) override
    {
        if (!recorder)
            return BadArgument;
        *recorder = type == WJ2_RECORDER_ID ? new (std::nothrow) CWJ3Cathold : nullptr;
        // A failed allocation gives the same code as an unknown type.
        return *recorder ? Success : Unsupported;
    }

    int ReleaseInstance(uint32_t type, uint32_t, IWJ2Recorder *recorder) override
    {
        if (!recorder)
            return BadArgument;
        // A refused type leaves the recorder alive, still to be released.
        if (type != WJ2_RECORDER_ID)
            return Unsupported;
        delete recorder;
        return Success;
    }
};

} // namespace

int WJ_GetPlugin(IWJ2Plugin **plugin)
{
    if (!plugin)
        return BadArgument;
    *plugin = new (std::nothrow) CWJ2PluginCathold;
    return *plugin ? Success : NoMemory;
}

int WJ_ReleasePlugin(IWJ2Plugin *plugin)
{
    delete plugin;
    return plugin ? Success : BadArgument;
}
