#pragma once

#include <cstdint>
#include <system_error>

// Engine functions answer 0 or one of these. HardError tells a person about them.
using ORVENA_ERROR = int32_t;

inline constexpr ORVENA_ERROR kFileNotCreated = -1;
inline constexpr ORVENA_ERROR kFileNotOpened = -2;
inline constexpr ORVENA_ERROR kFileNotRead = -3;
inline constexpr ORVENA_ERROR kFileEnded = -4;  // fewer bytes than asked for
inline constexpr ORVENA_ERROR kFileNotWritten = -5;
inline constexpr ORVENA_ERROR kFileNotClosed = -6;
inline constexpr ORVENA_ERROR kPositionBeyondEnd = -8;
inline constexpr ORVENA_ERROR kFileTooNew = -10;
inline constexpr ORVENA_ERROR kFileNotDeleted = -11;
inline constexpr ORVENA_ERROR kFileKindUnknown = -12;
inline constexpr ORVENA_ERROR kRecordNotStored = -13;
inline constexpr ORVENA_ERROR kFileNotRenamed = -19;
inline constexpr ORVENA_ERROR kFileDamaged = -23;
inline constexpr ORVENA_ERROR kNotEnoughMemory = -26;
inline constexpr ORVENA_ERROR kNotADocument = -29;
inline constexpr ORVENA_ERROR kTransportableNotRead = -30;
inline constexpr ORVENA_ERROR kLessonNotRead = -32;
inline constexpr ORVENA_ERROR kClipOfOtherVersion = -33;
inline constexpr ORVENA_ERROR kBetaFileNotRead = -40;
inline constexpr ORVENA_ERROR kNoTemporaryFolder = -150;
inline constexpr ORVENA_ERROR kTemporaryStoreFailed = -151;
inline constexpr ORVENA_ERROR kBeamBreaksLost = -1000;
inline constexpr ORVENA_ERROR kSymbolsLost = -1001;

// Why the system refused a file, in the numbers that the engine's file calls answer.
inline constexpr int16_t kDiskFull = -34;
inline constexpr int16_t kInputOutput = -36;
inline constexpr int16_t kBadName = -37;
inline constexpr int16_t kEndOfFile = -39;
inline constexpr int16_t kTooManyFilesOpen = -42;
inline constexpr int16_t kFileNotFound = -43;
inline constexpr int16_t kDiskWriteProtected = -44;
inline constexpr int16_t kFileLocked = -45;
inline constexpr int16_t kFileExists = -48;
inline constexpr int16_t kNoPermission = -61;
inline constexpr int16_t kFileTooBig = -1309;

// The number of a system's answer; 0 for none.
int16_t system_error_number(const std::error_code& error);
