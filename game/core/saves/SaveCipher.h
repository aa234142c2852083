#pragma once

#include <string>
#include <string_view>

namespace VesperinYsra::SaveCipher {

/// The stored form of a text: AES-256 in CBC mode, in Base64. Equal texts give equal results. The password
/// and the vector are settings of the build (YSRA_SAVE_PASSWORD, YSRA_SAVE_VECTOR); saves written with others
/// cannot be read.
std::string EncryptString(std::string_view plainText);
/// Throws when the text is damaged or was written with another password.
std::string DecryptString(std::string_view encryptedText);

std::string Encrypt(std::string_view bytes);
std::string Decrypt(std::string_view bytes);

/// Short, and the same only for equal texts.
std::string Fingerprint(std::string_view text);

std::string ToBase64(std::string_view bytes);
/// Throws on anything else than Base64.
std::string FromBase64(std::string_view text);

}  // namespace VesperinYsra::SaveCipher
