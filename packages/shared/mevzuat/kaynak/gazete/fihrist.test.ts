/*
 * Builds small pages of the gazette's index from markup helpers and reads them with the parser, so
 * no test needs the network. The parsed index is then written as JSON and read back, and its
 * canonical form is compared to see which changes count. The last cases try the address pattern by
 * itself.
 */
import { expect, test } from 'vitest';
import { gazeteSayfaAdresiGecerliMi } from './adresler.ts';
import {
  ayiklaFihrist,
  fihristJsonu,
  gazeteBasligiCoz,
  kanonikGazeteFihristi,
  parseGazeteFihristi,
} from './fihrist.ts';

const SITE = 'https://www.resmigazete.gov.tr';
const DAY = `${SITE}/eskiler/2026/12/20261230`;
const item = (url: string, title: string) =>
  `<div class="fihrist-item mb-1"><a href="${url}" data-modal="True">${title}</a></div>`;
const heading = (text: string) => `<span id="spanGazeteTarih">${text}</span>`;
/**
 * Only items within this block are read: the one placed before it in the first page test doesn't
 * come back.
 */
const list = (...content: string[]) =>
  `<div id="html-content" class="html-content"><div class="wrapper">${content.join('')}</div></div>`;
/**
 * The letters are written as entities, so a section comes out as "YASAMA BÖLÜMÜ" only if they are
 * decoded.
 */
const LAWS =
  '<div class="card-title html-title"> YASAMA B&#xD6;L&#xDC;M&#xDC; </div><div class="html-subtitle"> KANUN </div>';

test.each([
  ['5 Mart 2025 Tarihli ve 32833 Say&#x131;l&#x131; Resm&#xEE; Gazete', '2025-03-05', 32833, false],
  ['30 ARALIK 2026 Tarihli\n ve 33477 Sayılı Resmî Gazete (1. Mükerrer)', '2026-12-30', 33477, true],
])('the heading "%s"', (markup, tarih, sayi, mukerrer) => {
  expect(gazeteBasligiCoz(markup)).toEqual({ tarih, sayi, mukerrer });
});

test("a day's page gives its items with their kinds, and what it leads to", () => {
  const fihrist = parseGazeteFihristi(
    [
      `<a href="/fihrist?tarih=2026-12-29&amp;mukerrer=2" title="Son M&#xFC;kerrer Gazete">x</a>`,
      `<a class="b" id="btnPdfGoruntule" href="${DAY}.pdf">PDF</a>`,
      heading('30 Aralık 2026 Tarihli ve 33477 Sayılı Resmî Gazete'),
      '<a title="&#xD6;nceki Sayı" href="/29.12.2026">x</a>',
      item(`${DAY}-9.htm`, 'Listenin dışında'),
      list(
        LAWS,
        item(`${DAY}-1.htm?a=1&amp;b=2`, '–– 7999 Deneme\n Kanunu'),
        item('/yerel', 'Göreli adres'),
        item(`${DAY}-2.htm`, '––'),
        '<div class="html-subtitle">YÖNETMELİKLER</div>',
        item(`${DAY}-3.pdf`, '–– 7999 Deneme Yönetmeliği'),
        '<div class="html-title">İLÂN BÖLÜMÜ</div>',
        item(`${SITE}/ilanlar/1.htm`, 'a - Yargı İlânları'),
      ),
    ].join('\n'),
  );
  // `toMatchObject` passes over fields that aren't named but holds arrays to their length. Five
  // items stand in the list and three are expected: the relative address and the title of dashes
  // alone are dropped, and `sira` counts on without a gap. A new section also clears the subtitle,
  // hence the null for the notices.
  expect(fihrist).toMatchObject({
    mukerrer: 0,
    pdfUrl: `${DAY}.pdf`,
    oncekiTarih: '2026-12-29',
    sonrakiTarih: null,
    mukerrerler: [{ tarih: '2026-12-29', no: 2 }],
    ogeler: [
      { sira: 1, tur: 'kanun', baslik: '7999 Deneme Kanunu', kanunNo: '7999', url: `${DAY}-1.htm?a=1&b=2` },
      { sira: 2, tur: 'yonetmelik', kanunNo: null, bolum: 'YASAMA BÖLÜMÜ', altBaslik: 'YÖNETMELİKLER' },
      { sira: 3, tur: 'ilan', baslik: 'Yargı İlânları', altBaslik: null },
    ],
  });
  expect(ayiklaFihrist(fihristJsonu(fihrist))).toEqual(fihrist.ogeler);
  // The link to the next issue may appear on a page later on; it must not make the same index look
  // changed.
  const later = { ...fihrist, sonrakiTarih: '2026-12-31' };
  expect(kanonikGazeteFihristi(later)).toBe(kanonikGazeteFihristi(fihrist));
  expect(kanonikGazeteFihristi({ ...fihrist, ogeler: [] })).not.toBe(kanonikGazeteFihristi(fihrist));
});

test('a page of the archive has another head; a repeated issue is known by its files', () => {
  const page = [
    '<div class="preview-title h5">30 Aralık 2026 Tarihli ve 33477 Sayılı Resmî Gazete<br />',
    `<a href="${DAY}M2.pdf" title="PDF Görüntüle">PDF Görüntüle</a></div>`,
    '<a href="fihrist?tarih=2026-12-29" title="Önceki Sayı"><i title="Önceki Sayı"></i></a>',
    list(LAWS, item(`${DAY}M2-1.htm`, '–– 7999 Deneme Kanunu')),
  ];
  // The heading doesn't mention a repeated issue here, so the 2 can come only from "M2" in the
  // file names.
  expect(parseGazeteFihristi(page.join('\n'))).toMatchObject({
    tarih: '2026-12-30',
    mukerrer: 2,
    pdfUrl: `${DAY}M2.pdf`,
    oncekiTarih: '2026-12-29',
  });
});

const HEAD = heading('30 Aralık 2026 Tarihli ve 33477 Sayılı');

// Each page gets one step further than the one before: no heading, a day that April doesn't have,
// no list, a list with headings but no items.
test.each([
  ['', '(spanGazeteTarih) bulunamadı.'],
  [
    heading('31 Nisan 2025 Tarihli ve 1 Sayılı'),
    'Gazete başlığı "31 Nisan 2025 Tarihli ve 1 Sayılı" beklenen',
  ],
  [HEAD, 'Fihrist alanı (html-content) bulunamadı.'],
  [`${HEAD}${list(LAWS)}`, 'Fihristte hiçbir başlık bulunamadı'],
])('a page without what it should have is refused: %#', (page, message) => {
  expect(() => parseGazeteFihristi(page)).toThrow(message);
});

// Text that isn't JSON, an object without `ogeler` and entries of the wrong shape all give an
// empty list instead of throwing.
test.each(['', '{}', '{"ogeler":[null,{"baslik":1,"url":"x"}]}'])(
  'the stored index %j has no items',
  (json) => {
    expect(ayiklaFihrist(json)).toEqual([]);
  },
);

// The pattern is anchored at both ends, so a query behind ".htm" is enough to refuse an address,
// as is plain http.
test.each([
  [`${DAY}-1.htm`, true],
  [`${DAY}M1-1.htm`, true],
  [`${DAY}-4.pdf`, true],
  [`${DAY}.pdf`, true],
  [`${SITE}/ilanlar/eskiilanlar/2026/12/20261230-3.htm`, false],
  [`${DAY}-1.htm?x=https://baska.example`, false],
  ['https://baska.example/eskiler/2026/12/20261230-1.htm', false],
  ['http://www.resmigazete.gov.tr/eskiler/2026/12/20261230-1.htm', false],
])('%s may be downloaded: %s', (address, expected) => {
  expect(gazeteSayfaAdresiGecerliMi(address)).toBe(expected);
});
