/*
 * Checks that columns and tables with similar names get the right role from the catalogue alone,
 * without a database. The cases use names that contain one another, where a plain search for a
 * part of a name would choose wrongly.
 */
import { expect, test } from 'vitest';
import { katalogPlanla } from './plan.ts';

const table = (name: string, ...columns: string[]) => ({
  schema: 'dbo',
  table: name,
  rowEstimate: 1,
  columns,
});

test.each([
  [
    ['Bolumadi', 'PersonelSoyadi', 'PersonelAdi', 'GirisTarihi', 'IstenCikisNedeni', 'PrsCikisTarihi'],
    { name: 'PersonelAdi', surname: 'PersonelSoyadi', exitDate: 'PrsCikisTarihi' },
  ],
  [
    ['Adres', 'Soyisim', 'Isim', 'GirisTarihi', 'IstenAyrilisTarihi'],
    { name: 'Isim', surname: 'Soyisim', exitDate: 'IstenAyrilisTarihi' },
  ],
  [['PersonelAdiSoyadi', 'GirisTarihi'], { name: 'PersonelAdiSoyadi', surname: null, exitDate: null }],
])('of the columns %j each role gets its own', (columns, roles) => {
  expect(katalogPlanla([table('Personel', ...columns)]).bordro).toMatchObject(roles);
});

test('a table of operations is no business book', () => {
  // "Islemler" begins with both "islem" and "isl"; the longer prefix is tried first and has no
  // role.
  const books = katalogPlanla([table('Islemler'), table('IsletmeDefteri')]).defterTablolari;
  expect(books.map(({ rol }) => rol)).toEqual(['belirsiz', 'isletme']);
});
