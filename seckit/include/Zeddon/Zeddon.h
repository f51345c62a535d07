#pragma once

#include <Zeddon/Export.h>

#include <stdio.h>

// Fetches the stream keys of protected cameras from the key server and decrypts their media.
//
// A key belongs to the pair (user_id, iot_dev_id), each 1 to 256 characters. `ext_param` (null, or up to 1024
// characters) is only passed on to the key server. Every function may be called from any thread and returns a
// ZeddonResult or the key server's own result code. Buffers and C streams stay the caller's.
#ifdef __cplusplus
extern "C" {
#endif

enum ZeddonResult {
    ZEDDON_OK = 200,
    ZEDDON_ERR_PARAM = 201, // also a wrong checksum, which means a wrong key
    ZEDDON_ERR_NETWORK = 205,
    ZEDDON_ERR_RESPONSE = 206,
    ZEDDON_ERR_DATA = 208,
    ZEDDON_ERR_NOT_INITED = 209,
    ZEDDON_INITING = 210,
    ZEDDON_ERR_CACHE_FULL = 211,
    ZEDDON_ERR_INTERNAL = 299
};

typedef struct zeddon_stream_ctx zeddon_stream_ctx;

// Fetches the key in the calling thread, with one attempt.
ZEDDON_API int zeddon_init(const char *user_id, const char *iot_dev_id, const char *ext_param);

// Fetches the key in the background. An interval of 0 or less means 60 seconds; 0 or fewer attempts, no limit.
ZEDDON_API int zeddon_init_async(const char *user_id, const char *iot_dev_id, const char *ext_param,
                                 int retry_interval_seconds, int max_attempts);

// ZEDDON_OK, ZEDDON_INITING or ZEDDON_ERR_NOT_INITED.
ZEDDON_API int zeddon_is_inited(const char *user_id, const char *iot_dev_id, const char *ext_param);

// A request that is under way is not interrupted, and its key is still stored.
ZEDDON_API int zeddon_stop_init(const char *user_id, const char *iot_dev_id, const char *ext_param);
ZEDDON_API int zeddon_stop_all_init(void);

// The cache holds 512 keys, and only these calls remove any.
ZEDDON_API int zeddon_release(const char *user_id, const char *iot_dev_id, const char *ext_param);
ZEDDON_API int zeddon_release_all(void);
ZEDDON_API int pranix_zeddon_release(const char *user_id, const char *iot_dev_id, const char *ext_param);
ZEDDON_API int pranix_zeddon_release_all(void);

// Decrypts one segment, which may follow 32 plain bytes. Changes `content`. `result` must hold `content_len` bytes.
ZEDDON_API int zeddon_decrypt(const char *user_id, const char *iot_dev_id, const char *ext_param,
                              unsigned char *content, int content_len, unsigned char *result, int *result_len);

// Decrypts any mix of plain bytes and segments; malformed segments are dropped. `result` must hold `content_len` bytes.
ZEDDON_API int zeddon_decrypt_frame(const char *user_id, const char *iot_dev_id, const char *ext_param,
                                    const unsigned char *content, int content_len, unsigned char *result,
                                    int *result_len);

ZEDDON_API int zeddon_decrypt_file(const char *user_id, const char *iot_dev_id, const char *ext_param, FILE *read_fp,
                                   FILE *write_fp);

// Decrypts a stream that arrives in pieces. One thread at a time uses a handle; finishing always frees it.
ZEDDON_API zeddon_stream_ctx *zeddon_decrypt_stream_start(const char *user_id, const char *iot_dev_id,
                                                          const char *ext_param);
ZEDDON_API int zeddon_decrypt_stream(zeddon_stream_ctx *val, const unsigned char *content, int content_len,
                                     FILE *write_fd);
ZEDDON_API int zeddon_decrypt_stream_finish(zeddon_stream_ctx *val, FILE *write_fd);

#ifdef __cplusplus
}
#endif
