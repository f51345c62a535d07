#include <Testbed/Protection.h>
#include <Testbed/Service.h>
#include <Zeddon/Zeddon.h>

#include <benchmark/benchmark.h>
#include <openssl/evp.h>

namespace {

constexpr char user[] = "1", camera[] = "WW24014004";
constexpr int frameSize = 64 * 1024;

void plain(benchmark::State &state)
{
    std::vector<uint8_t> input(frameSize), output(frameSize + 16), key(16);
    EVP_CIPHER_CTX *context = EVP_CIPHER_CTX_new();
    for (auto _ : state) {
        int size = 0;
        EVP_DecryptInit_ex(context, EVP_aes_128_cbc(), nullptr, key.data(), key.data());
        EVP_DecryptUpdate(context, output.data(), &size, input.data(), frameSize);
    }
    EVP_CIPHER_CTX_free(context);
    state.SetBytesProcessed(state.iterations() * frameSize);
}

void ours(benchmark::State &state)
{
    static testbed::Service service;
    const std::string request = R"({"token":")" + service.openSession() + R"("})";
    if (zeddon_init(user, camera, request.c_str()) != ZEDDON_OK)
        return state.SkipWithError("no key");
    const std::string frame = testbed::encryptSegment(camera, std::string(frameSize, 'x'));
    std::vector<uint8_t> output(frame.size());
    for (auto _ : state) {
        int size = 0;
        zeddon_decrypt_frame(user, camera, nullptr, reinterpret_cast<const uint8_t *>(frame.data()), int(frame.size()),
                             output.data(), &size);
    }
    state.SetBytesProcessed(state.iterations() * frameSize);
}

} // namespace

BENCHMARK(plain)->Name("decrypt a frame/plain");
BENCHMARK(ours)->Name("decrypt a frame/ours");
