/*
 * Passes the watermark settings on to the converter's engine as options.
 */
#include <Gildry/CUlvering.h>

#include <Gildry/IWJ2Gildry.h>

int CUlvering::Start(char *address, char *header, long long *timeline, int withWaterMarker)
{
    const std::shared_ptr<IWJ2Gildry> converter = engine("Start");
    // The option is set before opening, so the first file already follows it. Without a converter,
    // or when the option is refused, the result is 0.
    return converter && converter->SetConfig(IWJ2Gildry::WJ2_CFG_CODEC_ENABLE_WATER_MARKER, &withWaterMarker) == 0 &&
           open(*converter, address, header, timeline);
}

int CUlvering::SetFontPath(char *file)
{
    return setOption("SetFontPath", IWJ2Gildry::WJ2_CFG_DISPLAY_FONT_PATH, file);
}

int CUlvering::SetStartTime4WaterMarker(unsigned long long time)
{
    // Used only for files whose source reports no start time.
    return setOption("SetStartTime4WaterMarker", IWJ2Gildry::WJ2_CFG_MP4MUXER_START_TIME, &time);
}
