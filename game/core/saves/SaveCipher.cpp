/*
 * Turns save texts into their stored form and back with OpenSSL. A text goes through the cipher as
 * raw bytes and then into Base64; reading takes these steps backwards and throws where one of them
 * fails. Both directions share one function and one key, which is derived from the build's
 * password at the first use and kept for the rest of the run. The SHA-1 helper serves that
 * derivation as well as the fingerprints.
 */
#include "game/core/saves/SaveCipher.h"

#include <openssl/crypto.h>
#include <openssl/evp.h>

#include <algorithm>
#include <array>
#include <memory>
#include <stdexcept>

namespace VesperinYsra::SaveCipher {

namespace {

constexpr std::string_view password = YSRA_SAVE_PASSWORD;
constexpr std::string_view initVector = YSRA_SAVE_VECTOR;
// CBC mixes the vector into the first block, and an AES block has 16 bytes.
static_assert(initVector.size() == 16, "YSRA_SAVE_VECTOR has 16 letters");

/// Saves need none of the system's settings for the library, which would be read on the thread that saves first.
[[maybe_unused]] const int readsNoSettings = OPENSSL_init_crypto(OPENSSL_INIT_NO_LOAD_CONFIG, nullptr);

using Digest = std::array<uint8_t, 20>;

Digest Sha1(std::string_view bytes) {
  Digest digest;
  if (!EVP_Digest(bytes.data(), bytes.size(), digest.data(), nullptr, EVP_sha1(), nullptr)) {
    throw std::runtime_error("SHA-1 is not available");
  }
  return digest;
}

// Only a view: the digest must outlive it. In Fingerprint the temporary digest lasts until the
// whole expression is done.
std::string_view Text(const Digest& digest) {
  return {reinterpret_cast<const char*>(digest.data()), digest.size()};
}

/// 100 rounds of SHA-1 over the password. The last round gives the first 20 bytes; the same round with a "1"
/// before it gives the rest.
std::array<uint8_t, 32> MakeKey() {
  Digest base = Sha1(password);
  // The password was hashed once above; 98 more rounds make 99, so `first` below is the 100th.
  for (int round = 1; round < 99; ++round) base = Sha1(Text(base));
  const Digest first = Sha1(Text(base)), second = Sha1("1" + std::string(Text(base)));
  std::array<uint8_t, 32> key;
  std::copy(first.begin(), first.end(), key.begin());
  // The key needs 32 bytes: after the 20 of the first digest, only 12 of the second fit.
  std::copy_n(second.begin(), 12, key.begin() + 20);
  return key;
}

std::string Run(std::string_view bytes, bool encrypt) {
  static const std::array<uint8_t, 32> key = MakeKey();
  const std::unique_ptr<EVP_CIPHER_CTX, decltype(&EVP_CIPHER_CTX_free)> cipher(EVP_CIPHER_CTX_new(),
                                                                               &EVP_CIPHER_CTX_free);
  // Padding adds 1 to 16 bytes: 20 bytes become 32, and 32 become 48.
  std::string result(bytes.size() + 16, '\0');
  const auto* in = reinterpret_cast<const uint8_t*>(bytes.data());
  const auto* vector = reinterpret_cast<const uint8_t*>(initVector.data());
  auto* out = reinterpret_cast<uint8_t*>(result.data());
  int size = 0, rest = 0;
  if (!cipher || !EVP_CipherInit_ex(cipher.get(), EVP_aes_256_cbc(), nullptr, key.data(), vector, encrypt) ||
      !EVP_CipherUpdate(cipher.get(), out, &size, in, int(bytes.size())) ||
      !EVP_CipherFinal_ex(cipher.get(), out + size, &rest)) {
    throw std::runtime_error(encrypt ? "the text cannot be enciphered"
                                     : "the text is damaged, or was written with another password");
  }
  result.resize(size_t(size + rest));
  return result;
}

}  // namespace

std::string Encrypt(std::string_view bytes) { return Run(bytes, true); }

std::string Decrypt(std::string_view bytes) {
  // Padding gives even an empty text 16 enciphered bytes, so no result of Encrypt is empty.
  if (bytes.empty()) throw std::runtime_error("the text is empty");
  return Run(bytes, false);
}

std::string EncryptString(std::string_view plainText) { return ToBase64(Encrypt(plainText)); }

std::string DecryptString(std::string_view encryptedText) { return Decrypt(FromBase64(encryptedText)); }

std::string Fingerprint(std::string_view text) { return ToBase64(Text(Sha1(text))); }

std::string ToBase64(std::string_view bytes) {
  std::string text((bytes.size() + 2) / 3 * 4 + 1, '\0');  // OpenSSL ends it with a zero
  EVP_EncodeBlock(reinterpret_cast<uint8_t*>(text.data()), reinterpret_cast<const uint8_t*>(bytes.data()),
                  int(bytes.size()));
  text.pop_back();
  return text;
}

std::string FromBase64(std::string_view text) {
  const size_t length = text.size();
  const size_t padding = text.ends_with("==") ? 2 : text.ends_with('=') ? 1 : 0;
  // Four letters give three bytes, and each "=" at the end takes one off again: "QUI=" gives 3 - 1
  // = 2 bytes.
  std::string bytes(length / 4 * 3, '\0');
  // EVP_DecodeBlock trims blanks at the ends and reads "=" as zero bits, so both are refused
  // beforehand. Without a match the position is npos, which is never below the limit.
  if (length % 4 != 0 || text.find_first_of("=\r\n\t ") < length - padding ||
      (length > 0 && EVP_DecodeBlock(reinterpret_cast<uint8_t*>(bytes.data()),
                                     reinterpret_cast<const uint8_t*>(text.data()), int(length)) < 0)) {
    throw std::runtime_error("the text is not Base64");
  }
  bytes.resize(bytes.size() - padding);
  return bytes;
}

}  // namespace VesperinYsra::SaveCipher
