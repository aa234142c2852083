#include "game/core/saves/SerializedDataContainer.h"

#include <bit>
#include <cstring>
#include <stdexcept>

#include "game/core/saves/SaveCipher.h"

namespace VesperinYsra {

void SerializedDataContainer::WriteMode() {
  position = 0;
  m_write = true;
}

void SerializedDataContainer::ReadMode() {
  position = 0;
  m_write = false;
}

void SerializedDataContainer::Bytes(void* value, size_t size) {
  if (m_write) {
    if (m_memoryStream.size() < position + size) m_memoryStream.resize(position + size);
    std::memcpy(m_memoryStream.data() + position, value, size);
  } else {
    if (size > m_memoryStream.size() - position) throw std::runtime_error("the saved state ends too early");
    std::memcpy(value, m_memoryStream.data() + position, size);
  }
  position += size;
}

// Numbers are stored with their lowest byte first, as all our machines hold them.
static_assert(std::endian::native == std::endian::little);

void SerializedDataContainer::Serialize(int& value) { Bytes(&value, 4); }

void SerializedDataContainer::Serialize(float& value) { Bytes(&value, 4); }

void SerializedDataContainer::Serialize(bool& value) {
  uint8_t byte = value;
  Bytes(&byte, 1);
  value = byte != 0;
}

void SerializedDataContainer::Serialize(std::string& value) {
  // The length comes first, seven bits in each byte; the highest bit says that another byte follows.
  size_t length = value.size();
  if (m_write) {
    for (size_t rest = length;; rest >>= 7) {
      uint8_t byte = uint8_t(rest & 0x7F) | (rest > 0x7F ? 0x80 : 0);
      Bytes(&byte, 1);
      if (rest <= 0x7F) break;
    }
  } else {
    length = 0;
    uint8_t byte = 0x80;
    for (int shift = 0; byte & 0x80; shift += 7) {
      if (shift > 28) throw std::runtime_error("the length of a saved text is broken");
      Bytes(&byte, 1);
      length |= size_t(byte & 0x7F) << shift;
    }
    if (length > m_memoryStream.size() - position) throw std::runtime_error("the saved state ends too early");
    value.resize(length);
  }
  Bytes(value.data(), length);
}

void SerializedDataContainer::Serialize(engine::Vector2& value) {
  Serialize(value.x);
  Serialize(value.y);
}

void SerializedDataContainer::Serialize(engine::Vector3& value) {
  Serialize(value.x);
  Serialize(value.y);
  Serialize(value.z);
}

void SerializedDataContainer::Serialize(engine::Quaternion& value) {
  Serialize(value.x);
  Serialize(value.y);
  Serialize(value.z);
  Serialize(value.w);
}

std::string SerializedDataContainer::ReadDataStream() const { return SaveCipher::ToBase64(m_memoryStream); }

void SerializedDataContainer::WriteDataStream(std::string_view content) {
  m_memoryStream = SaveCipher::FromBase64(content);
  position = 0;
}

}  // namespace VesperinYsra
