/*
 * Tests how payroll columns are matched to an employee's fields, and which code each employee gets
 * when rows share one.
 */
import { expect, test } from 'vitest';
import { calisanlarOf } from './calisanlar.ts';
import { bordroPlanla } from './plan.ts';

/**
 * Plans a single table with the given columns and returns the payroll part.
 */
const planOf = (...columns: string[]) =>
  bordroPlanla([{ schema: 'dbo', table: 'personel', rowEstimate: 2, columns }]).bordro;

test('insurance numbers and parents are never read for the employee, nor his full name twice', () => {
  expect(planOf('SSK_Sicil_No', 'BabaAdi', 'PersonelAdi', 'PersonelSoyadi', 'IseGirisTarihi')).toMatchObject({
    code: null,
    name: 'PersonelAdi',
    surname: 'PersonelSoyadi',
  });
  expect(planOf('SicilNo', 'AdiSoyadi', 'IseGirisTarihi')).toMatchObject({
    code: 'SicilNo',
    name: 'AdiSoyadi',
    surname: null,
  });
});

test('employees who share a code all come in', () => {
  // Two names stand beside '4110.05', so both rows take their name as code, while '007' has one
  // name and is kept.
  const hired = { kod: '4110.05', soyad: 'Kaya', giris: '2024-02-01' };
  const { satirlar } = calisanlarOf([
    { ...hired, ad: 'Ayşe' },
    { ...hired, ad: 'Can' },
    { ...hired, ad: 'Elif', kod: '007' },
  ]);
  expect(satirlar.map(({ code }) => code)).toEqual(['Ayşe Kaya', 'Can Kaya', '007']);
});
