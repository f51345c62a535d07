#pragma once

#include "BoxWriter.h"

#include <memory>

namespace mp4 {

// What the packer was asked for, as far as it shows in the boxes.
struct BoxStyle
{
    enum Option {
        FrontLayout = 0x02,       // the movie box lies ahead of the media
        LongAacConfig = 0x10,     // says that the sound has no spectral band replication
        LocalTime = 0x20,         // local time, 30000 ticks a second, and nothing ahead of the first sample
        QuickTime = 0x40,         // brand "qt  "; drops repeated parameter sets
        SlicesOnly = 0x80,        // drops all but slices and parameter sets
        MovieFollowsVideo = 0xE0, // also where sound goes on after the last picture
        DropsRepeatedSets = 0xC0
    };

    bool isMsnv = false; // for players of the brand "MSNV"
    int options = 0;
    bool isMultiView = false; // H.264 with two views
};

// A box of an MP4 file. It collects what it needs while the samples arrive and is written once, at the end.
class CBox
{
public:
    explicit CBox(uint32_t type, const BoxStyle &style = {}) : m_type(type), m_style(style) {}
    virtual ~CBox() = default;

    CBox(const CBox &) = delete;
    CBox &operator=(const CBox &) = delete;

    uint32_t type() const { return m_type; }

    // Creates the boxes below this one, for a track of handler type "vide" or "soun" and a type of sample entry. Like
    // all functions here that return int it gives 0 or a PackerError.
    virtual int InitBoxData(uint32_t handler, uint32_t entryType);

    virtual int PackBoxData(BoxWriter &out) = 0;

protected:
    const uint32_t m_type;
    const BoxStyle m_style;
};

// A box of boxes.
class CContainerBox : public CBox
{
public:
    using CBox::CBox;

    int InitBoxData(uint32_t handler, uint32_t entryType) override;
    int PackBoxData(BoxWriter &out) override;

    // The new box comes before all others: the last one added is written first.
    template <typename Box>
    Box &AddChild(std::unique_ptr<Box> box)
    {
        Box &added = *box;
        m_children.insert(m_children.begin(), std::move(box));
        return added;
    }

    // The first box of that type behind `after`, or of all. Null when there is none.
    CBox *FindChild(const CBox *after, uint32_t type) const;

protected:
    int PackChildren(BoxWriter &out);

private:
    std::vector<std::unique_ptr<CBox>> m_children; // in the order of writing
};

} // namespace mp4
