/*
 * Tries isCompanyAbroad on names whose letters mislead: “AG” needs a word before it, “Spa” doesn't
 * count behind “&”, and import counts with sellers, export not with suppliers.
 */
import { expect, test } from 'vitest';
import { isCompanyAbroad } from './abroad.ts';

test.each([
  ['Ege GmbH temettüsü', true],
  ['Ege Handels AG', true],
  ['Almanya iştiraki kâr payı', true],
  ['AG Enerji kâr payı', false],
  ['Ege Tools Co., Ltd', true],
  ['Ege Foods AB', true],
  ['Ege Foods Sp. z o.o.', true],
  ['Ege Tessile SPA', true],
  ['Ege Otel & Spa', false],
  ['Ege Gıda A.Ş.', false],
  ['İthalat satıcıları', true],
  ['İhracat tedarikçileri', false],
  ['Ege İthalat İhracat', false],
])('“%s” is of another country: %s', (name, is) => {
  expect(isCompanyAbroad(name)).toBe(is);
});
