/*
 * Copies a caller's connection record into a ConnectParams, numbers as they are and text through
 * FieldText into strings of its own.
 */
#include "common/ConnectParams.h"

#include "common/Strings.h"

namespace KESH {

// The entries stand in the order in which the header declares the members, because C++ initialises
// in that order whatever is written here. A field that is added to the struct but not here
// compiles and silently keeps its default.
ConnectParams::ConnectParams(const _TCPBufferConnectParam &record)
    : mode(record.mode)
    , longtime(record.longtime)
    , port(record.port)
    , playmode(record.playmode)
    , haschannelno(record.haschannelno)
    , channelno(record.channelno)
    , servername(FieldText(record.servername))
    , ipv6servername(FieldText(record.ipv6servername))
    , streamname(FieldText(record.streamname))
    , key(FieldText(record.key))
    , username(FieldText(record.username))
    , password(FieldText(record.password))
    , devicename(FieldText(record.devicename))
    , deviceid(FieldText(record.deviceid))
    , dstdeviceid(FieldText(record.dstdeviceid))
    , cloudtoken(FieldText(record.cloudtoken))
    , unifiedid(FieldText(record.unifiedid))
    , shareid(FieldText(record.shareid))
    , productkey(FieldText(record.productkey))
    , purchaseinitpath(FieldText(record.purchaseinitpath))
    , certificatepath(FieldText(record.certificatepath))
    , locale(FieldText(record.locale))
    , extrarequest(FieldText(record.extrarequest))
    , apkey(FieldText(record.apkey))
    , apiv(FieldText(record.apiv))
{
}

} // namespace KESH
