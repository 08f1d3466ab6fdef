/*
 * Checks both functions of link.ts: pasted links must come out in one normal form, or be refused
 * with the reason that fits.
 */
import { expect, test } from 'vitest';
import { adrestenTarih, baglantiyiCoz } from './link.ts';

const SITE = 'https://www.resmigazete.gov.tr';

test.each([
  ['resmigazete.gov.tr/eskiler/2026/10/20261028-1.htm?a=1#b', 'sayfa', '/eskiler/2026/10/20261028-1.htm'],
  ['  http://www.resmigazete.gov.tr/eskiler/2026/10/20261028.pdf', 'pdf', '/eskiler/2026/10/20261028.pdf'],
  [
    'HTTPS://WWW.RESMIGAZETE.GOV.TR/eskiler/2026/10/20261028M1-4.PDF',
    'pdf',
    '/eskiler/2026/10/20261028M1-4.PDF',
  ],
])('the link "%s" is read', (text, tur, path) => {
  // Whatever was typed, the result is https, the www host and the path as written; the query and
  // the fragment are gone.
  expect(baglantiyiCoz(text)).toEqual({ ok: true, tur, url: SITE + path, tarih: '2026-10-28' });
});

// Text before an @ is a user name to the URL parser, so that row's host is example.com.
test.each([
  ['', 'Bağlantı okunamadı'],
  ['ftp://www.resmigazete.gov.tr/eskiler/2026/10/20261028.pdf', 'güvenli adresi'],
  ['https://resmigazete.gov.tr.example.com/eskiler/2026/10/20261028.pdf', 'başka bir siteden'],
  ['https://www.resmigazete.gov.tr@example.com/eskiler/2026/10/20261028.pdf', 'başka bir siteden'],
  ['https://www.resmigazete.gov.tr:8443/eskiler/2026/10/20261028.pdf', 'başka bir siteden'],
  [`${SITE}/28.10.2026`, 'günün sayısının ana sayfasıdır'],
  [SITE, 'günün sayısının ana sayfasıdır'],
  [`${SITE}/fihrist?tarih=2026-11-20&mukerrer=1`, 'günün sayısının ana sayfasıdır'],
  [
    `${SITE}/ilanlar/eskiilanlar/2026/10/20261028-2.htm`,
    `Örnekler: ${SITE}/eskiler/2026/10/20261028.pdf ya da`,
  ],
])('the link "%s" is refused', (text, reason) => {
  // The whole result is compared, so a refusal mustn't carry a url as well.
  expect(baglantiyiCoz(text)).toEqual({ ok: false, neden: expect.stringContaining(reason) });
});

// The digits become 2026-02-30, which has the right shape but isn't in the calendar.
test('an address whose digits name no day has no date', () => {
  expect(adrestenTarih(`${SITE}/eskiler/2026/02/20260230-1.htm`)).toBeNull();
});
