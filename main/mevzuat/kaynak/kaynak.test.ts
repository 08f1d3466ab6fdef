/*
 * Runs the downloads of gazette, legislation and rulings against scripted answers, from the bare
 * request up to a law that is stored in two versions. The list `asked` holds the paths that were
 * requested, so the tests can check not only the result but also which addresses were tried, in
 * which order, and that refused calls asked for nothing. Failures are compared by their code and
 * message.
 */
import { expect, test } from 'vitest';
import type { KaynakHatasi } from '#shared/mevzuat/kaynak/hatalar.ts';
import { systemContext } from '../../db/history/save.ts';
import { kaydetMevzuatSurumu } from '../../db/stores/mevzuat/depo/write-text.ts';
import { ParseWorkerClient } from '../../runtime/threads/parse-worker-client.ts';
import { type Answer, clientOf, gazettePage, listAnswer } from '../../testing/legislation-sources.ts';
import { TEST_TIME, testDatabase } from '../../testing/test-core.ts';
import { sonSurumDegisikligi } from '../depo/last-change.ts';
import { mevzuatKaydi } from '../depo/records.ts';
import { createKaynakIstemcisi } from './client.ts';
import { getirGazetePdfBaytlari, getirGazeteSayfaMetni, getirMukerrerFihristi } from './gazette.ts';
import { indirMevzuatMetni } from './legislation.ts';
import { indirOzelgeler } from './rulings.ts';
import { okuKaynakDurumlari, yazKaynakDurumu } from './source-states.ts';

const HOME = 'https://www.resmigazete.gov.tr/';
/**
 * Built the way Node's fetch reports a failed connection: a TypeError whose cause carries the
 * code.
 */
const failed = (code: string) =>
  new TypeError('fetch failed', { cause: Object.assign(new Error(code), { code }) });
/**
 * Turns a failure into its code and message, and a success into null, so a call that unexpectedly
 * succeeds fails the comparison. Errors without a kod go by their class name, as
 * ResponseTooLargeError does.
 */
const problem = (promise: Promise<unknown>) =>
  promise.then(
    () => null,
    (error: KaynakHatasi) => [error.kod ?? error.name, error.message],
  );
const codeOf = async (promise: Promise<unknown>) => (await problem(promise))?.[0];

// Each row gives the answer, the expected code and a part of the message. The text 'uzun' has four
// bytes and so exceeds the cap of three.
test.each<[Answer, string, string]>([
  [404, 'bulunamadi', 'Kaynakta böyle bir belge yok'],
  [503, 'sunucu', 'yanıt veremiyor (503)'],
  [403, 'bicim', 'kabul etmedi (403)'],
  [failed('ECONNRESET'), 'sunucu', 'www.resmigazete.gov.tr sitesine ulaşılamadı'],
  [failed('UNABLE_TO_VERIFY_LEAF_SIGNATURE'), 'sunucu', 'güvenlik sertifikası doğrulanamadığı'],
  ['uzun', 'ResponseTooLargeError', 'Yanıt beklenenden büyük'],
])('a request answered by %s fails as %s', async (answer, kod, message) => {
  const { client } = clientOf(() => answer);
  expect(await problem(client.getir(HOME, { timeoutMs: 1000, maxBytes: 3 }))).toEqual([
    kod,
    expect.stringContaining(message),
  ]);
});

test('nothing is asked of a host that is not listed, or while connections are off', async () => {
  const limits = { timeoutMs: 1000, maxBytes: 3 };
  const on = clientOf(() => 'abc');
  // Three bytes under a cap of three: an answer that just fills the limit is accepted.
  expect(await on.client.getir(HOME, limits)).toEqual({ bytes: Buffer.from('abc') });
  expect(await codeOf(on.client.getir('https://baska.example/', limits))).toBe('izin_yok');
  const off = clientOf(() => 'abc', false);
  expect(await codeOf(off.client.getir(HOME, limits))).toBe('ag_kapali');
  // Only the first of the three calls reached a server.
  expect([...on.asked, ...off.asked]).toEqual(['/']);
});

test('a server that stops answering is given up', async () => {
  const client = createKaynakIstemcisi(() => ({
    enabled: true,
    // The response arrives at once but its body never yields or ends, so the time limit has to
    // hold while the body is read, too.
    fetchImpl: async () => new Response(new ReadableStream()),
  }));
  expect(await problem(client.getir(HOME, { timeoutMs: 20, maxBytes: 3 }))).toEqual([
    'zaman_asimi',
    'Sunucu zamanında yanıt vermedi; bağlantı kesildi.',
  ]);
});

test('an issue is downloaded as PDF, an item as its text', async () => {
  const DAY = `${HOME}eskiler/2026/12/20261230`;
  // Each repeat has two letters and a space: 120 gives exactly 120 characters without white space,
  // 118 falls two short of the least that a page needs.
  const letters = (count: number) => `<p>${'ab '.repeat(count / 2)}</p>`;
  // One address for each outcome: a real PDF, HTML under a PDF name, a long enough page and one
  // that is too short. The long page ends in the bytes FE FD F0, which must be read as the Turkish
  // letters şığ and not as Latin-1.
  const { client, asked } = clientOf(
    (address) =>
      ({
        [`${DAY}.pdf`]: '%PDF-1.4',
        [`${DAY}-2.pdf`]: '<html>',
        [`${DAY}-1.htm`]: Buffer.from(`${letters(120)}\xfe\xfd\xf0`, 'latin1'),
        [`${DAY}-3.htm`]: letters(118),
      })[address],
  );
  expect((await getirGazetePdfBaytlari(client, `${DAY}.pdf`)).bytes).toHaveLength(8);
  expect((await getirGazeteSayfaMetni(client, `${DAY}-1.htm`)).metin).toMatch(/şığ$/);
  expect(await codeOf(getirGazetePdfBaytlari(client, `${DAY}-2.pdf`))).toBe('KaynakBicimiHatasi');
  expect(await codeOf(getirGazeteSayfaMetni(client, `${DAY}-3.htm`))).toBe('KaynakBicimiHatasi');
  // Emptied so that the last check covers only the two refused calls below.
  asked.length = 0;
  expect(await codeOf(getirGazetePdfBaytlari(client, `${DAY}-1.htm`))).toBe('izin_yok');
  expect(await codeOf(getirGazeteSayfaMetni(client, `${DAY}.pdf`))).toBe('izin_yok');
  expect(asked).toEqual([]);
});

test('asked for a repeated issue that does not exist, the site shows its newest one', async () => {
  const page = (file: string) => gazettePage('30 Aralık 2026', 33477, { [file]: 'Karar' });
  // Only number 1 gets a page with a repeated issue's file; any other number gets the ordinary
  // issue of the same day. The date therefore matches for number 2 as well, and only the missing
  // mukerrer leads to null.
  const { client } = clientOf((address) =>
    page(address.endsWith('=1') ? '20261230M1-1.pdf' : '20261230-1.pdf'),
  );
  const day = { tarih: '2026-12-30' };
  expect((await getirMukerrerFihristi(client, { ...day, no: 1 }))?.sayi.mukerrer).toBe(1);
  expect(await getirMukerrerFihristi(client, { ...day, no: 2 })).toBeNull();
});

const ruling = (id: number, kanunNo: string) => ({ id, title: `Özelge ${id}`, kanunNo });

/** Pages of two rulings: one on law 193 and one on another, unless the server filters. */
const rulingServer = (filters: boolean, pages = 30) =>
  clientOf((address, body) => {
    // The list of laws ties law 193 to the id 433; a request that filters is recognised by this id
    // in its body.
    if (address.includes('/kanun/filterList')) return listAnswer([{ id: 433, kanunNo: '193', title: 'GVK' }]);
    const page = Number(/page=(\d+)/.exec(address)?.[1]);
    const filtered = filters && body.includes('433');
    // The ids follow from the page, so none repeats: page 3 gives 6 and 7.
    return listAnswer([ruling(page * 2, '193'), ruling(page * 2 + 1, filtered ? '193' : '213')], {
      totalPages: pages,
    });
  });

// The counts follow from pages times matches. A filtering server gives two per page, so two pages
// give 4; without its filter only one of two fits, and 20 pages give 20, although 99 were allowed.
// kesildi is true only where sayfaDevam still wanted more when the limit of three pages was
// reached.
test.each([
  [
    'by the server',
    rulingServer(true),
    { sayfaSayisi: 2 },
    { count: 4, okunanSayfa: 2, sunucuSuzgeci: true, kesildi: false },
  ],
  [
    'here',
    rulingServer(false),
    { sayfaSayisi: 99 },
    { count: 20, okunanSayfa: 20, sunucuSuzgeci: false, kesildi: false },
  ],
  [
    'until a rule says no',
    rulingServer(true),
    { sayfaSayisi: 99, sayfaDevam: () => false },
    { count: 2, okunanSayfa: 1, kesildi: false },
  ],
  [
    'until its limit',
    rulingServer(true),
    { sayfaSayisi: 3, sayfaDevam: () => true },
    { count: 6, okunanSayfa: 3, kesildi: true },
  ],
  [
    'until the last page',
    rulingServer(true, 2),
    { sayfaSayisi: 9 },
    { count: 4, okunanSayfa: 2, kesildi: false },
  ],
])('rulings of a law are picked %s', async (_, { client }, options, { count, ...expected }) => {
  // Law 9999 is not in the authority's list and must be reported as not found in each case,
  // without spoiling the search for 193.
  const { ozelgeler, ...read } = await indirOzelgeler(client, { kanunNolari: ['193', '9999'], ...options });
  expect(read).toMatchObject({ ...expected, bulunamayanKanunlar: ['9999'] });
  // The set shows that no ruling on law 213 slipped in, also where the server doesn't filter.
  expect([ozelgeler.length, new Set(ozelgeler.map(({ kanunNo }) => kanunNo))]).toEqual([
    count,
    new Set(['193']),
  ]);
});

test('no rulings are asked for when the authority knows none of the laws', async () => {
  const { client, asked } = rulingServer(true);
  expect(await indirOzelgeler(client, { kanunNolari: ['9999'], sayfaSayisi: 1 })).toMatchObject({
    ozelgeler: [],
    okunanSayfa: 0,
  });
  // The one request is for the list of laws; no page of rulings follows it.
  expect(asked).toHaveLength(1);
});

/**
 * Shared by the tests below that parse a law; its warnings are dropped.
 */
const worker = new ParseWorkerClient({ warn() {} });
const LAW = `<html><p>DENEME KANUNU</p><p>Kanun Numarasi : 222</p><p>Madde 1 - ${'Gelir vergiye tabidir. '.repeat(12)}</p></html>`;

test("a law lies in the series that its number doesn't tell, as PDF or Word page", async () => {
  // The law exists only as a Word page in series 4. Series 5 answers its PDF address with HTML,
  // which must not end the search.
  const { client, asked } = clientOf((address) =>
    address.endsWith('1.4.222.doc') ? LAW : address.endsWith('.5.222.pdf') ? '<html>yok</html>' : undefined,
  );
  expect(await indirMevzuatMetni(client, { tur: 'kanun', no: '222' }, worker)).toMatchObject({
    kaynakAnahtari: 'mevzuat:1.4.222',
    kaynakBicimi: 'html',
    indirmeUrl: 'https://www.mevzuat.gov.tr/MevzuatMetin/1.4.222.doc',
    resmiUrl: 'https://www.mevzuat.gov.tr/mevzuat?MevzuatNo=222&MevzuatTur=1&MevzuatTertip=4',
    parsed: { numara: '222', maddeler: [{ anahtar: 'madde:1' }] },
  });
  // Within a series the PDF is tried before the Word page, and series 5 before series 4.
  expect(asked.map((path) => path.slice('/MevzuatMetin/'.length))).toEqual([
    '1.5.222.pdf',
    '1.5.222.doc',
    '1.4.222.pdf',
    '1.4.222.doc',
  ]);
});

test('a tax law whose number a newer law has, too, is asked for in its own series alone', async () => {
  // Series 5 would deliver a text, so a search that strayed there would find something instead of
  // ending with 'bulunamadi'.
  const { client, asked } = clientOf((address) => (address.includes('.5.') ? LAW : undefined));
  expect(await codeOf(indirMevzuatMetni(client, { tur: 'kanun', no: '7338' }, worker))).toBe('bulunamadi');
  expect(asked).toEqual(['/MevzuatMetin/1.3.7338.pdf', '/MevzuatMetin/1.3.7338.doc']);
});

// With two forms per series, six requests mean that three series were tried. An answer in the
// wrong form is reported as such rather than as a missing law, and a 503 ends the search after two
// requests.
test.each<[string, Answer | undefined, number, string]>([
  ['nowhere', undefined, 6, 'bulunamadi'],
  ['no PDF any more', '<p>HTML değil</p>', 6, 'KaynakBicimiHatasi'],
  ['the server is down', 503, 2, 'sunucu'],
])('a law that is %s', async (_, answer, requests, kod) => {
  const { client, asked } = clientOf(() => answer);
  expect(await codeOf(indirMevzuatMetni(client, { tur: 'kanun', no: '222' }, worker))).toBe(kod);
  expect(asked).toHaveLength(requests);
});

test('a law that is downloaded again shows which article changed, whatever form it came in', async () => {
  const { db } = testDatabase();
  const law = (second: string) =>
    `<html><p>GELİR VERGİSİ KANUNU</p><p>Kanun Numarası : 193</p><p>Madde 1 – ${'Gelir vergiye tabidir. '.repeat(12)}</p><p>Madde 2 –\n${second}</p></html>`;
  // Takes one page all the way from download through parsing to the store, in the same database
  // each time, so that each call is compared with what the earlier ones saved.
  const download = async (page: Answer) => {
    const { client } = clientOf((address) => (address.endsWith('.doc') ? page : undefined));
    const {
      kaynakSha256,
      indirmeUrl: kaynakUrl,
      ...text
    } = await indirMevzuatMetni(client, { tur: 'kanun', no: '193' }, worker);
    const kayit = mevzuatKaydi({
      ...text,
      kaynakUrl,
      kaynakSha256,
      kaynakTuru: 'mevzuat-gov',
      erisimTarihi: TEST_TIME,
    });
    return kaydetMevzuatSurumu(systemContext(db, TEST_TIME), kayit, 'Deneme');
  };
  // Writes the same text in other bytes: letters that Latin-1 lacks become numeric entities, such
  // as &#351; for ş, and the rest is encoded as Latin-1.
  const turkish = (text: string) =>
    Buffer.from(
      text.replace(/[ğışĞİŞ–]/g, (letter) => `&#${letter.codePointAt(0)};`),
      'latin1',
    );
  const { belgeId } = await download(law('Oran yüzde on beştir.'));
  // Neither the other encoding nor a line break inside the sentence counts as a change, so the
  // next real change becomes version 2, not 3.
  expect(await download(turkish(law('Oran yüzde\n on beştir.')))).toMatchObject({ sonuc: 'degismedi' });
  expect(await download(law('Oran yüzde yirmidir.'))).toMatchObject({ sonuc: 'yeni_surum', surumNo: 2 });
  // Article 1 stayed the same and must not be listed.
  expect(sonSurumDegisikligi(db, belgeId)?.degisenMaddeler).toEqual([
    { anahtar: 'madde:2', etiket: 'Madde 2', tur: 'degisti' },
  ]);
});

test('nothing but a number comes into the address', async () => {
  const { client, asked } = clientOf(() => LAW);
  // The number becomes part of a path, where '../1' would lead to another folder; it is refused
  // before any request.
  expect(await codeOf(indirMevzuatMetni(client, { tur: 'kanun', no: '../1' }, worker))).toBe('izin_yok');
  expect(asked).toEqual([]);
});

test('each source keeps how its last attempt ended', () => {
  const { db } = testDatabase();
  const repo = systemContext(db, TEST_TIME);
  // The later success of the same source replaces this failure together with its message, and
  // leaves the state of the other source alone.
  yazKaynakDurumu(repo, 'gib', { at: TEST_TIME, ok: false, ileti: 'Olmadı.' });
  yazKaynakDurumu(repo, 'mevzuat-gov', { at: TEST_TIME, ok: true, ileti: null });
  yazKaynakDurumu(repo, 'gib', { at: TEST_TIME, ok: true, ileti: null });
  const good = { at: TEST_TIME, ok: true, ileti: null };
  expect(okuKaynakDurumlari(db)).toEqual({ gib: good, 'mevzuat-gov': good });
});
