#pragma once

#include <cereal/cereal.hpp>

#include <ostream>
#include <string>

namespace cereal {

// Writes name-value pairs of strings and ints as "name=value", each followed by a separator. It escapes nothing.
class QvPostFieldOutputArchive : public OutputArchive<QvPostFieldOutputArchive>
{
public:
    QvPostFieldOutputArchive(std::ostream &out, std::string separator)
        : OutputArchive(this), m_out(&out), m_separator(std::move(separator))
    {
    }

    template <class Value>
    void write(const NameValuePair<Value> &field)
    {
        *m_out << field.name << '=' << field.value << m_separator;
    }

private:
    std::ostream *m_out;
    std::string m_separator;
};

template <class Value>
void CEREAL_SAVE_FUNCTION_NAME(QvPostFieldOutputArchive &archive, const NameValuePair<Value> &field)
{
    archive.write(field);
}

} // namespace cereal
