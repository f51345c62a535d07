#include <Hesketh/Hesketh.h>

// PLACEHOLDER: there are no buffers yet.
void KESH::KQ_audio_buffer_set_record_cb(void *, AudioRecordCallback, void *) {}
