/*
 * Pins how folded Turkish wording, and for bare words the seller's name, decides between car and
 * larger vehicle.
 */
import { expect, test } from 'vitest';
import { isSpentOnCar, namesLargerVehicle } from './larger-vehicles.ts';

// The suffix decides: "servis aracı bakımı" names a service bus, while "servis araç bakımı" is a
// garage's car care.
test.each([
  ['Kamyonet yakıtı', true],
  ['Otomobil ve kamyonet yakıtı', false],
  ['Personel servis aracı bakımı', true],
  ['Yetkili servis araç bakımı', false],
])('“%s” is of a larger vehicle: %s', (text, isLarger) => {
  expect(namesLargerVehicle(text)).toBe(isLarger);
});

// "Lastik" or "Muayene" alone proves nothing, so each is paired with two sellers.
test.each([
  ['Lastik', 'Oto Lastik Can', true],
  ['Lastik', 'Ege Tuhafiye', false],
  ['Muayene', 'TÜVTÜRK', true],
  ['Muayene', 'Dr. Ali Er', false],
])('“%s” of “%s” was spent on a car: %s', (text, seller, isCars) => {
  expect(isSpentOnCar(text, seller)).toBe(isCars);
});
