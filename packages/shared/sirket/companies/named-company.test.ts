/*
 * Tests which company a document's titles name, first among a plain list, then with one company
 * expected. The names overlap on purpose: two begin with "Işık Tekstil", so the remaining words
 * must decide.
 */
import { expect, test } from 'vitest';
import { companyNamedIn } from './named-company.ts';

const COMPANIES = [
  { id: 'cag', name: 'Çağlayan Gıda', taxNo: '1234567890' },
  { id: 'isik', name: 'Işık Tekstil San. ve Tic. Ltd. Şti.', taxNo: null },
  { id: 'boya', name: 'Işık Tekstil Boya A.Ş.', taxNo: null },
  { id: 'pinar', name: 'Pınar A.Ş.', taxNo: null },
];

test.each([
  ['ÇAĞLAYAN GIDA SANAYİ VE TİCARET A.Ş.', 'cag'],
  ['Firma: Çağlayan Gıda San.Tic.A.Ş. 2025 Mizanı', 'cag'],
  ['V.K.N. 1234567890', 'cag'],
  ['IŞIK TEKSTİL LTD.ŞTİ.', 'isik'],
  ['IŞIK TEKSTİL BOYA ANONİM ŞİRKETİ', 'boya'],
  ['Firma Adı: PINAR SANAYİ A.Ş. 2025 Mizanı', 'pinar'],
  ['Genel Mizan 01.01.2025 - 31.12.2025', undefined],
  ['A.Ş.', undefined],
])('the title "%s" names %s', (title, id) => {
  // The first title names nobody and must not disturb the match.
  expect(companyNamedIn(['Mizan', title], COMPANIES)?.company.id).toBe(id);
});

// Here the expected company can win through a shortened word such as "KONF.", yet a title that
// clearly names another still decides for that one.
test.each([
  [['IŞIK TEKSTİL BOYA A.Ş.'], 'boya'],
  [['IŞIK TEKSTİL KONF. SAN. TİC. LTD. ŞTİ.'], 'own'],
  [['PINAR ŞUBESİ', 'Müşteri: IŞIK TEKSTİL KONF.', 'Adres: Çağlayan Gıda Sitesi'], 'own'],
  [['Müşteri: IŞIK TEKSTİL LTD.'], 'isik'],
  [['PINAR PERSONEL LİSTESİ'], 'pinar'],
  [['PINAR ŞUBESİ PERSONEL LİSTESİ', 'Hazırlayan: Çağlayan Gıda'], undefined],
])('the titles %j are about %s where Işık Tekstil Konfeksiyon is expected', (titles, id) => {
  // Shares its first two words with "isik" and "boya".
  const own = { id: 'own', name: 'Işık Tekstil Konfeksiyon', taxNo: null };
  expect(companyNamedIn(titles, [own, ...COMPANIES], own)?.company.id).toBe(id);
});
