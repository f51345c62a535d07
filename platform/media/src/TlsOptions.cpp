#include <PlatformMedia/TlsOptions.h>

#include <Deployment/Deployment.h>

extern "C" {
#include <libavutil/dict.h>
}

#include <openssl/x509.h>

#include <sys/mman.h>

#include <fstream>

namespace media {
namespace {

// FFmpeg takes one CA file, in place of the system's. This one lives in memory until the process ends.
std::string combineCaFiles()
{
    const std::string extraFile = deployment::extraCertificateFile();
    const int descriptor = extraFile.empty() ? -1 : memfd_create("certificates", MFD_CLOEXEC);
    if (descriptor < 0)
        return {};
    const std::string path = "/proc/self/fd/" + std::to_string(descriptor);
    std::ofstream(path) << std::ifstream(extraFile).rdbuf() << '\n'
                        << std::ifstream(X509_get_default_cert_file()).rdbuf();
    return path;
}

} // namespace

void requireVerifiedTls(AVDictionary **options)
{
    static const std::string caFile = combineCaFiles();
    av_dict_set(options, "tls_verify", "1", 0);
    if (!caFile.empty())
        av_dict_set(options, "ca_file", caFile.c_str(), 0);
}

} // namespace media
