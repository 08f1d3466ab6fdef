/*
 * Checks what yzCiktisiniDogrula lets through and the reason it gives for each refusal, against
 * twelve sources and one allowed sentence with the numbers 2026 and 25.
 */
import { expect, test } from 'vitest';
import { YZ_METIN_SINIRI, yzCiktisiniDogrula } from './cikti.ts';

const SOURCES = Array.from({ length: 12 }, (_, index) => ({ no: index + 1 }));
const ALLOWED = ['Oran 2026’da %25 oldu.'];
/**
 * Exactly as long as the limit, citation included; one more character is refused below.
 */
const LONGEST = `${'a'.repeat(YZ_METIN_SINIRI.value - 3)}[1]`;

test.each([
  [' Oran %25 oldu [1].\r\nSon [12]. ', 'Oran %25 oldu [1].\nSon [12].'],
  [LONGEST, LONGEST],
])('a text that rests on its sources passes: %j', (text, metin) => {
  expect(yzCiktisiniDogrula(text, SOURCES, ALLOWED)).toEqual({ ok: true, metin });
});

// Unknown citations are named once each, in order of appearance. "[2027]" has four digits, so it
// is checked as a number.
test.each([
  [' \r\n ', 'boş yanıt'],
  [`${LONGEST}.`, '1.500 karakter sınırını'],
  ['Oran %25 oldu.', 'kaynak atfı ([n]) taşımadığı'],
  ['Oran [13] artar [0], [13].', 'olmayan atıf içerdiği için gösterilmedi ([13], [0])'],
  // The number of a source is none of its statements.
  ['Oran %10 oldu [10].', 'sayı içerdiği için gösterilmedi (10)'],
  ['Oran [2027] yılında artar [1].', '(2027)'],
])('the text %j is refused', (text, reason) => {
  expect(yzCiktisiniDogrula(text, SOURCES, ALLOWED)).toEqual({
    ok: false,
    neden: expect.stringContaining(reason),
  });
});
