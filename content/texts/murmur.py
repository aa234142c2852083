"""Wordless speech: a buzz at the speaker's pitch through the two resonances of a vowel, one for each syllable."""
import array
import math
import random
import re
import subprocess
import zlib
from typing import NamedTuple

RATE = 11025
SYLLABLE = 0.2  # seconds, at a pace of 1
VOWELS = {"a": (730, 1150), "e": (530, 1750), "i": (380, 2050), "o": (520, 900), "u": (390, 850), "y": (420, 1700)}
HUM = (280, 1100)  # between syllables the lips are nearly closed
BANDWIDTHS = (110, 150)
PAUSE = 0.22  # seconds after a sentence
EVEN_OUT = ["compand", "0.002,0.05", "-70,-70,-28,-13,0,-6", "0", "-20", "0.004"]


class Voice(NamedTuple):
    pitch: float  # hertz
    pace: float


def syllables(text, seconds, voice, chance):
    """(seconds, vowel or None for silence, pitch) for one subtitle. A sentence falls; a question rises."""
    sentences = re.findall(r"[^.!?]+[.!?]*", text) or [text]
    for sentence in sentences:
        length = max(SYLLABLE, seconds * len(sentence) / len(text) - PAUSE)
        vowels = re.findall("[aeiouy]", sentence.lower()) or ["u"]
        weights = [chance.uniform(0.6, 1.5) for _ in range(max(1, round(length * voice.pace / SYLLABLE)))]
        for index, weight in enumerate(weights):
            part = (index + 1) / len(weights)
            melody = 1.08 - 0.2 * part + (0.4 * part**4 if sentence.endswith("?") else 0)
            stress = 1.15 if sentence.endswith("!") else 1
            pitch = voice.pitch * melody * stress * chance.uniform(0.94, 1.08)
            yield length * weight / sum(weights), VOWELS[vowels[index % len(vowels)]], pitch
        yield PAUSE, None, voice.pitch


def samples(voice, subtitles):
    chance = random.Random(repr(subtitles))
    phase, pitch = 0.0, voice.pitch
    memories = [[0.0, 0.0] for _ in BANDWIDTHS]
    radii = [math.exp(-math.pi * width / RATE) for width in BANDWIDTHS]
    for text, seconds in subtitles:
        for length, vowel, target in syllables(text, seconds, voice, chance):
            count, loudness = int(length * RATE), chance.uniform(0.7, 1)
            if not vowel:
                yield from [0.0] * count
                continue
            for index in range(count):
                opening = math.sin(math.pi * index / count) ** 0.6
                pitch += (target - pitch) * 0.002
                phase = (phase + pitch / RATE) % 1
                value = (1 - 2 * phase + chance.uniform(-0.08, 0.08)) * opening * loudness
                for closed, opened, radius, memory in zip(HUM, vowel, radii, memories):
                    feedback = 2 * radius * math.cos(2 * math.pi * (closed + (opened - closed) * opening) / RATE)
                    value = value * (1 - feedback + radius**2) + feedback * memory[0] - radius**2 * memory[1]
                    memory[:] = value, memory[0]
                yield value * opening**0.5


def write(path, voice, subtitles):
    """`subtitles` are pairs of text and seconds. False where the file holds this murmur already."""
    recipe = f"recipe={zlib.crc32(repr((voice, subtitles)).encode()):08x}"
    if path.exists() and recipe.encode() in path.read_bytes():
        return False
    sound = list(samples(voice, subtitles))
    peak = max(map(abs, sound))
    path.parent.mkdir(exist_ok=True)
    subprocess.run(["sox", "-V1", "-R", "-t", "f32", "-r", str(RATE), "-c", "1", "-", "-C", "-1", "--comment", recipe,
                    str(path), "highpass", "240", "lowpass", "2600", "norm", "-3", *EVEN_OUT, "norm", "-3"],
                   input=array.array("f", (value / peak / 2 for value in sound)).tobytes(), check=True)
    return True
