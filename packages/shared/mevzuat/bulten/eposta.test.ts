/*
 * Checks the newsletter's letter and the mailto link that carries it. The letter cuts its list of
 * issues at a configured limit, and the link has to fit a maximum length, giving up body text
 * first.
 */
import { expect, test } from 'vitest';
import { EPOSTA_ADRES_SINIRI } from '../../rapor/sharing/mail-address.ts';
import { BULTEN, bultenEpostaMetni } from './eposta.ts';
import { bultenMailto, bultenTaslakAdresi } from './mailto.ts';

/**
 * These totals stay fixed while the number of issues varies, so the empty letter below follows
 * from the empty list.
 */
const sayilar = { gazete: 1, kart: 3, elle: 0, yeni: 2, incelendi: 1, notAlindi: 0, ilgisiz: 0, gorev: 0 };
const issue = { bultenTarihi: '2026-03-19', gazeteSayisi: null, kartSayisi: 3, elleSayisi: 0 };
const letter = (issues: number) =>
  bultenEpostaMetni({ etiket: 'Mart 2026', sayilar, analizler: Array.from({ length: issues }, () => issue) });

test('the letter lists the first issues and counts the rest', () => {
  const { govdeGazeteSiniri: most } = BULTEN.value;
  // Exactly at the limit the closing paragraph follows at once, without a line counting the rest.
  expect(letter(most).govde).toContain('- 19.03.2026 · Resmî Gazete: 3 kart\n\nBültenin');
  expect(letter(most + 2).govde).toContain(
    '3 kart\n\n… ve 2 sayı daha (tamamı bülten dosyasında).\n\nBültenin',
  );
  expect(letter(0).govde).toContain('bülten boş.');
});

test('a draft keeps the end of its letter, and all of its recipients or none', () => {
  const bulten = { etiket: 'Mart 2026', sayilar, analizler: Array.from({ length: 22 }, () => issue) };
  const to = (count: number) => Array.from({ length: count }, (_, index) => `alici${index}@ornek.com`);
  const link = decodeURIComponent(bultenTaslakAdresi(bulten, to(10)) ?? '');
  // The s flag lets the dots cross line breaks, so this also checks the order of the parts.
  expect(link).toMatch(/alici9@ornek\.com&.*sayı daha.*dosyayı bu e-postaya siz ekleyin\..*resmî kaynağı/s);
  // The last address directly before "&" shows that the list wasn't cut; 110 recipients give null
  // instead.
  expect(bultenTaslakAdresi(bulten, to(60))).toContain('alici59@ornek.com&');
  expect(bultenTaslakAdresi(bulten, to(110))).toBeNull();
});

test('an address too long for Windows loses the end of its body, at last the whole body', () => {
  // Each "ş" becomes six characters once escaped, so this body alone would take 60,000.
  const message = { gizliAlicilar: ['a&b@ornek.com'], konu: 'Bülten', govde: 'ş'.repeat(10_000) };
  const link = bultenMailto(message);
  expect(link.length).toBeLessThanOrEqual(EPOSTA_ADRES_SINIRI);
  expect(link).toMatch(/^mailto:\?bcc=a%26b@ornek\.com&subject=B%C3%BClten&body=(%C5%9F)+%0D%0A/);
  expect(bultenMailto({ ...message, konu: 'k'.repeat(EPOSTA_ADRES_SINIRI) })).not.toContain('body=');
});
