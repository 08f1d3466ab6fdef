import { expect, test } from 'vitest';
import { namesLargerVehicle } from './larger-vehicles.ts';

test.each([
  ['Kamyonet yakıtı', true],
  ['Otomobil ve kamyonet yakıtı', false],
  ['Personel servis aracı bakımı', true],
  ['Yetkili servis araç bakımı', false],
])('“%s” is of a larger vehicle: %s', (text, isLarger) => {
  expect(namesLargerVehicle(text)).toBe(isLarger);
});
