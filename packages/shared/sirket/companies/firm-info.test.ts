/*
 * Tests how a single firm card cell is judged against a company card. Each row gives a field, its
 * cell and the expected status, source and message, and the test then checks which values may be
 * written.
 */
import { expect, test } from 'vitest';
import { evaluateFirmInfo } from './firm-info.ts';

const company = {
  name: 'Ada',
  taxNo: '1234567890',
  taxOffice: null,
  address: null,
  district: null,
  city: 'İzmir',
  postalCode: null,
  phone: null,
  email: null,
  website: null,
  contactPerson: null,
  tradeRegistryNo: null,
  mersisNo: null,
};

const INVALID = 'Kaynaktaki değer biçime uymuyor ve yazılmaz: ';

test.each([
  ['phone', undefined, 'bulunamadi', null, 'Kaynakta bulunamadı.'],
  ['phone', null, 'bos', null, 'Kaynakta bu alan boş.'],
  ['taxNo', '123 456 78 90', 'ayni', '1234567890', 'Şirketteki değerle aynı.'],
  [
    'taxNo',
    '123',
    'gecersiz',
    '123',
    `${INVALID}Vergi kimlik numarası 10, T.C. kimlik numarası 11 rakamdan oluşur.`,
  ],
  ['mersisNo', '-', 'gecersiz', '-', `${INVALID}değer boş`],
  ['address', '.', 'gecersiz', '.', `${INVALID}değer boş`],
  ['city', 'Aydın', 'farkli', 'Aydın', 'Kaynaktaki değer şirketteki değerden farklı.'],
  ['phone', '0232', 'farkli', '0232', 'Şirkette bu alan boş; kaynaktaki değer önerilir.'],
] as const)('%s read as %s is %s', (key, value, status, source, message) => {
  // An undefined value leaves the key out, as when the program has no such column; null keeps the
  // column but with nothing in it.
  const card = value === undefined ? {} : { [key]: { column: 'K', value } };
  const { fields, values } = evaluateFirmInfo(company, card);
  expect(fields.find((field) => field.key === key)).toMatchObject({ status, source, message });
  // Only a differing field is offered for writing, and no other key may slip in.
  expect(values).toEqual(status === 'farkli' ? { [key]: source } : {});
});
