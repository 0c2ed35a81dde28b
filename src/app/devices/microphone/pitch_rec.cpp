#include "app/devices/microphone/pitch_rec.h"

#include <utility>

namespace Brightplay {

bool PitchRec::Initialize(int32_t rate) {
    Free();
    bundle_ = hold_.Initialize();
    if (bundle_) handle_ = bundle_->InitPitchRec(rate);
    return handle_ != nullptr;
}

void PitchRec::Free() {
    enabled_ = false;
    source_ = -1;
    if (handle_) bundle_->FreePitchRec(std::exchange(handle_, nullptr));
}

bool PitchRec::Set(wavbox::RecogniserParameter parameter, int32_t value) {
    return handle_ && bundle_->SetPRecParameter(handle_, parameter, value) == wavbox::kDone;
}

int32_t PitchRec::Get(wavbox::RecogniserParameter parameter) const {
    int32_t value = 0;
    return handle_ && bundle_->GetPRecParameter(handle_, parameter, &value) == wavbox::kDone ? value : 0;
}

bool PitchRec::Enable(bool on) {
    // What was heard last time is nobody's input now.
    while (on && !enabled_ && GetMessage()) continue;
    const bool done = Set(wavbox::kRecogniserOn, on);
    enabled_ = on && done;
    return done;
}

std::optional<MIDIPACKET> PitchRec::GetMessage() {
    uint32_t time = 0, bits = 0;
    if (!handle_ || bundle_->GetPRecMessage(handle_, &time, &bits) != wavbox::kDone) return {};
    const wavbox::Message heard = wavbox::Message::unpacked(bits);
    return MIDIPACKET::Message(0, heard.command | heard.channel % kChannelsOfDevice, heard.data1, heard.data2,
                               int32_t(bundle_->GetSystemTime() - time));
}

std::vector<std::string> PitchRec::GetInputSources() const {
    int32_t count = 0;
    char* block = nullptr;
    if (!handle_ || bundle_->GetPRecSources(handle_, &count, &block) != wavbox::kDone) return {};
    return TakeStringBlock(block, count);
}

bool PitchRec::SetInputSource(int32_t source) {
    const bool done = Set(wavbox::kRecogniserInput, source);
    source_ = done ? source : -1;
    return done;
}

}  // namespace Brightplay
