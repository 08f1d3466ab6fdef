/*
 * Pins down which spellings of a firm's name count as one firm and which trade word parts them.
 */
import { expect, test } from 'vitest';
import { mayBeOneFirm } from './party-key.ts';

// Legal forms drop out first: "gid" passes as the start of "gida", "insaat" fits neither way, and
// word order is ignored.
test.each([
  ['BORA GIDA SAN. VE TİC. LTD. ŞTİ.', 'Bora', true],
  ['BORA GIDA SAN. VE TİC. LTD. ŞTİ.', 'Bora Gıd. Ltd.', true],
  ['BORA GIDA SAN. VE TİC. LTD. ŞTİ.', 'Bora İnşaat San. Tic. Ltd. Şti.', false],
  ['KAYA ALİ', 'Ali Kaya', true],
])('%s and %s may be one firm: %s', (title, name, one) => expect(mayBeOneFirm(title, name)).toBe(one));
