// The pronunciation clips that the word-card service has for a word: whole, by syllable and by phone.

import type { PronunciationVariant } from './word_card';

/** The clip of a phone is named after the phone's place in this list. The "g" is the Latin letter. */
export const phoneIds: readonly string[] = `p b t d k g f v θ ð s z ʃ ʒ h tʃ dʒ m n ŋ r l w j
  æ ɑ ɒ ɔ ʌ ə ɚ ɝ e ɛ ɜ ɪ i ʊ u ɑː ɔː ɜː iː uː aɪ aʊ eɪ oʊ əʊ ɔɪ eə ɪə ʊə`.split(/\s+/);

interface VariantClips {
  word?: string;
  /** Either empty, or one address for each of the variant's syllables or phones. */
  syllables: string[];
  phones: string[];
}

/** A text of the server only becomes part of an address if it has the agreed form. */
export const clipAddresses = ({ accent, audio, syllables, phones }: PronunciationVariant): VariantClips => {
  const address = (name: string) => `/api/word-cards/audio/${accent === 'uk' ? 'uk' : 'us'}-${name}.mp3`;
  const hasWord = /^[a-z]+-[a-z]+$/.test(audio);
  const hasPhones = phones.length > 0 && phones.every((phone) => phoneIds.includes(phone));
  const hasSyllables = hasWord && hasPhones && syllables.length > 1;
  return {
    word: hasWord ? address(audio) : undefined,
    syllables: hasSyllables ? syllables.map((_syllable, index) => address(`${audio}-${index + 1}`)) : [],
    phones: hasPhones ? phones.map((phone) => address(`phone-${phoneIds.indexOf(phone)}`)) : [],
  };
};
