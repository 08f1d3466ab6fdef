/*
 * Checks what users may type for each value type and what is stored or refused. A string as
 * outcome is the stored value; a pattern has to match the message of a refusal.
 */
import { expect, test } from 'vitest';
import { normalizeParameterValue } from './normalize-value.ts';

test.each([
  ['oran', ' 0,18 ', '0.18'],
  ['katsayi', '1/4', '1/4'],
  ['oran', '18%', /yüzde işareti/],
  ['oran', '1/0.0', /paydası sıfır/],
  ['tutar', '1234,56', '1234.56'],
  ['tutar', '0.125', '0.125'],
  ['tutar', '250.000', /Binlik/],
  ['tutar', '1.234,56', /Binlik/],
  ['tutar', '1/2', /^Tutarı/],
  ['tarih', '2026-12-31', '2026-12-31'],
  ['tarih', '31.12.2026', /GG.AA.YYYY/],
  ['metin', '  ', /boş olamaz/],
] as const)('%s "%s" gives %s', (type, typed, outcome) => {
  expect(normalizeParameterValue(type, typed)).toEqual(
    typeof outcome === 'string'
      ? { ok: true, value: outcome }
      : { ok: false, message: expect.stringMatching(outcome) },
  );
});
