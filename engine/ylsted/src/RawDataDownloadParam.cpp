/*
 * Checks a download task and keeps its progress in a binary file, in the machine's own byte order.
 * A header of three 4-byte values is followed by the raw file entries at a fixed size. save()
 * touches only the first two values, so saveRawDataParam() must have written the whole file
 * before. read() takes ids and times from the file name and the progress from the content. A bad
 * name or a file that does not open is a failure, whereas bad content merely sets the progress
 * back to zero.
 */
#include <Ylsted/RawDataDownloadParam.h>

#include "Support.h"

#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cstddef>
#include <sstream>

namespace vosk {
namespace {

// The checksum covers 8 + 400 + 400 + 8 + 8 = 824 bytes; bcc and reserved bring the entry to 832.
// Changing RawDataItem makes existing task files unreadable, which the assertion guards against.
constexpr int checkedBytes = offsetof(RawDataItem, bcc);
constexpr std::int64_t headerSize = 12;
static_assert(sizeof(RawDataItem) == 832 && checkedBytes == 824, "the layout of the task file");

// A failed fstat gives 0, which readContent treats like an empty file.
std::int64_t sizeOf(std::FILE *file)
{
    struct stat status;
    return fstat(fileno(file), &status) == 0 ? status.st_size : 0;
}

template <typename Value>
bool readValue(std::FILE *file, Value &value)
{
    return std::fread(&value, sizeof value, 1, file) == 1;
}

template <typename Value>
bool writeValue(std::FILE *file, const Value &value)
{
    return std::fwrite(&value, sizeof value, 1, file) == 1;
}

} // namespace

RawDataDownloadParam::RawDataDownloadParam(std::string taskFile)
{
    read(std::move(taskFile));
}

unsigned RawDataDownloadParam::getProgress() const
{
    // Rounds down, so 2 of 3 files give 66, and 100 appears only when all are complete. The test
    // for an empty list avoids a division by zero.
    return rawList.empty() ? 0 : unsigned(double(currentIndex) / double(rawList.size()) * 100);
}

void RawDataDownloadParam::setError(std::string text)
{
    errorCode = Failed;
    errorMsg = std::move(text);
}

int RawDataDownloadParam::fail(const char *text)
{
    setError(text);
    return -1;
}

// "+" is refused in deviceId because readName splits the file name at it. The explicit length 4
// keeps the zero character in the refused set; without it the set would end before that character.
int RawDataDownloadParam::checkValid()
{
    if (startTime == 0 || endTime == 0 || endTime <= startTime)
        return fail("param startTime or endTime error");
    // Both ids become part of a file name, and cloudDid goes unquoted into JSON.
    if (!isDecimal(cloudDid, 20) || deviceId.empty() ||
        deviceId.find_first_of(std::string("/\\+\0", 4)) != std::string::npos)
        return fail("param deviceId or cloudDid error");

    std::sort(regions.begin(), regions.end(), [](const auto &a, const auto &b) { return a.startTime < b.startTime; });
    const auto isEmpty = [](const RawDataRegion &region) { return region.startTime >= region.endTime; };
    regions.erase(std::remove_if(regions.begin(), regions.end(), isEmpty), regions.end());
    for (const RawDataRegion &region : regions) {
        if (region.urlBase.empty())
            return fail("param regions url base null");
        // The field holds 400 bytes with its final zero, and a missing "/" needs room as well.
        // With the slash at its end a URL may have 399 characters; without it, 399 + 1 = 400 is
        // too long.
        if (region.urlBase.size() + (region.urlBase.back() != '/') >= sizeof RawDataItem::urlBase)
            return fail("param regions url base too long");
    }
    errorCode = NoError;
    return 0;
}

int RawDataDownloadParam::save(std::FILE *taskFile)
{
    // Overwrites the first 8 bytes in place. The count and the entries behind them stay as they
    // are.
    if (std::fseek(taskFile, 0, SEEK_SET) != 0)
        return fail("config file save fseek error");
    if (!writeValue(taskFile, currentIndex) || !writeValue(taskFile, std::uint32_t(filePos)) || std::fflush(taskFile))
        return fail("config file save fwrite error");
    return 0;
}

int RawDataDownloadParam::saveRawDataParam(std::FILE *taskFile)
{
    // Cuts the file first, so that a shorter list leaves no old entries behind it.
    if (ftruncate(fileno(taskFile), 0) != 0 || std::fseek(taskFile, 0, SEEK_SET) != 0)
        return fail("raw data config file save resize error");
    if (!writeValue(taskFile, currentIndex) || !writeValue(taskFile, std::uint32_t(filePos)))
        return fail("raw data config file save pos error");
    bool isWritten = writeValue(taskFile, std::uint32_t(rawList.size()));
    // Not const, because each entry gets its checksum just before it is written. After a failed
    // write the remaining entries are no longer written.
    for (RawDataItem &item : rawList) {
        item.bcc = std::int32_t(getBcc(&item, checkedBytes));
        isWritten = isWritten && writeValue(taskFile, item);
    }
    return isWritten && std::fflush(taskFile) == 0 ? 0 : fail("raw data config file save fwrite error");
}

int RawDataDownloadParam::read(std::string taskFile)
{
    // An object may be read into again, so progress from an earlier task must not survive. Ids,
    // times and names are not cleared here.
    clear();
    const std::size_t suffix = taskFile.find(taskFileSuffix);
    if (suffix == std::string::npos)
        return fail("config file name error");
    const std::string downloadFile = taskFile.substr(0, suffix);
    if (const char *error = readName(downloadFile))
        return fail(error);

    // "r+" neither creates nor empties the file, and "e" keeps the handle from being inherited by
    // programs that are started.
    const File task(std::fopen(taskFile.c_str(), "r+be"));
    if (!task)
        return fail("config file open fail");
    // A kill can leave a task file without its download file. The names let the caller restart or delete that task.
    configFileName = std::move(taskFile);
    saveFileName = downloadFile;
    const File download(std::fopen(downloadFile.c_str(), "r+be"));
    if (!download)
        return fail("download file open fail");
    // The content may have been read in part when damage is found, so everything taken from it is
    // dropped again. The ids, times and file names remain for the restart.
    if (const char *damage = readContent(task.get(), download.get())) {
        LOG_WARNING("Warn: %s, the task starts again\n", damage);
        clear();
    }
    return 0;
}

// Returns the error, or null. The pieces count from the end, since the folder may contain "+" too.
const char *RawDataDownloadParam::readName(const std::string &downloadFile)
{
    if (downloadFile.empty())
        return "download file name error";
    std::vector<std::string> pieces;
    std::istringstream stream(downloadFile);
    // "/data/+1000+2000+dev+77+1" gives six pieces. From the end, 77 is cloudDid, "dev" is
    // deviceId, and 2000 and 1000 are the end and start times.
    for (std::string piece; std::getline(stream, piece, '+');) {
        if (!piece.empty())
            pieces.push_back(piece);
    }
    if (pieces.size() < 6)
        return "download file name format error";
    const auto last = pieces.end();
    cloudDid = last[-2];
    deviceId = last[-3];
    // 17 digits always fit into 64 bits, so std::stoll below cannot throw.
    if (!isDecimal(last[-5], 17) || !isDecimal(last[-4], 17))
        return "download file start time end time error";
    startTime = std::stoll(last[-5]);
    endTime = std::stoll(last[-4]);
    return nullptr;
}

// Returns what is damaged, or null.
const char *RawDataDownloadParam::readContent(std::FILE *taskFile, std::FILE *downloadFile)
{
    const std::int64_t taskSize = sizeOf(taskFile), downloadSize = sizeOf(downloadFile);
    if (taskSize == 0)
        return "config file stat error";
    if (downloadSize == 0)
        return "download file stat error";

    std::uint32_t lowPosition = 0, count = 0;
    if (!readValue(taskFile, currentIndex) || !readValue(taskFile, lowPosition))
        return "config file currentIndex or filePos fread error";
    if (lowPosition > downloadSize)
        return "config file filePos error";
    // With a download file of 2^32 + 500 bytes and a stored 100, the difference cut to 32 bits is
    // 400, and the position becomes 2^32 + 100.
    filePos = downloadSize - std::uint32_t(downloadSize - lowPosition); // the largest position with these low bits

    if (!readValue(taskFile, count))
        return "config file raw data count fread error";
    // Checked before the list is resized, so that a damaged count cannot ask for a huge amount of
    // memory. A negative currentIndex becomes a large unsigned number and is refused as well; one
    // equal to the count means that all files are complete.
    if (count > (taskSize - headerSize) / std::int64_t(sizeof(RawDataItem)) || std::uint32_t(currentIndex) > count ||
        count > std::uint32_t(maxRawCount))
        return "config file raw data count error";
    rawList.resize(count);
    for (RawDataItem &item : rawList) {
        if (!readValue(taskFile, item))
            return "config file raw data fread error";
        // The last byte of both texts must be zero, or reading them as strings could run past
        // their arrays.
        if (item.bcc != getBcc(&item, checkedBytes) || std::end(item.urlBase)[-1] || std::end(item.fileMark)[-1])
            return "config file check error";
    }
    return nullptr;
}

// The result lies between 0 and 255. The bytes 1, 2 and 3 give 0. A change to one single byte
// always shows, but equal changes to two bytes cancel out.
std::int64_t RawDataDownloadParam::getBcc(const void *data, int length)
{
    std::uint8_t bcc = 0;
    for (int i = 0; i < length; ++i)
        bcc ^= static_cast<const std::uint8_t *>(data)[i];
    return bcc;
}

void RawDataDownloadParam::clear()
{
    errorCode = contentLength = recvSize = currentIndex = 0;
    filePos = 0;
    errorMsg.clear();
    // Takes the limit from a fresh object, so the default stands in one place only.
    maxRawCount = RawDataDownloadParam().maxRawCount;
    rawList.clear();
}

} // namespace vosk
