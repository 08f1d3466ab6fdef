/*
 * Exercises the daily scan of the Gazette and the rulings against a test database and a fake
 * client. `scanner` builds both and returns a mutable `world` whose answers a test swaps between
 * scans; `scan` fetches a plan and saves it, as two separate steps. The tests then compare the
 * result with stored issues, findings and states. Most follow one story over several scans, so the
 * order of the calls within a test matters.
 */
import { expect, test } from 'vitest';
import { denetimZamaniGeldiMi } from '#shared/mevzuat/tarama/denetim.ts';
import { saveWithHistory, systemContext } from '../../db/history/save.ts';
import { findings, legalParameters } from '../../db/schema/index.ts';
import { listMevzuatGazeteSayilari } from '../../db/stores/mevzuat/depo/gazette-issues.ts';
import { kaydetMevzuatSurumu } from '../../db/stores/mevzuat/depo/write-text.ts';
import { ekleMevzuatIzlemeSecimi } from '../../db/stores/mevzuat/watch-selections.ts';
import { type Answer, clientOf, gazettePage, listAnswer } from '../../testing/legislation-sources.ts';
import { testDatabase } from '../../testing/test-core.ts';
import { testRuling } from '../../testing/test-legislation.ts';
import { getirTarama } from './fetch.ts';
import { kaydetTarama, type TaramaEkAdimi } from './save.ts';
import { okuAyar, okuDenetimDurumu, okuTaramaDurumu, okuYeniOzelgeler, yazAyar } from './state.ts';
import { yazOzelgeTam } from './tam/state.ts';

const DAY = '2026-12-30';
/**
 * The text has no zone suffix, so the clock is local time, whereas `toISOString` turns it into
 * UTC. Expected times are therefore built with `at` too and not typed by hand.
 */
const at = (clock: string, day = DAY) => new Date(`${day}T${clock}:00`);
const INCOME_TAX = { '20261230-1.htm': '193 sayılı Gelir Vergisi Kanunu Genel Tebliği (Seri No: 340)' };
const PAGE = gazettePage('30 Aralık 2026', 33477, INCOME_TAX);
/**
 * The date defaults to the day of the scan; tests about late rulings pass an older one.
 */
const ruling = (id: number, ozelgeTarih = DAY) => ({
  id,
  title: `Özelge ${id}`,
  kanunNo: '193',
  ozelgeTarih,
});

/** Scans in a program that follows law 193 and holds one legal value that rests on it. */
interface World {
  /**
   * A number in place of a page or list stands for an HTTP status, such as 503 for a site that is
   * down.
   */
  page?: Answer;
  rulings?: object[] | number;
  /** The same list by identifier, where it holds more. */
  byId?: object[];
  /** The list of rulings has further pages. */
  more?: boolean;
  /**
   * Further Gazette pages, keyed by the part of the address after `.tr/`, for example
   * `01.01.2027`.
   */
  at?: Record<string, Answer>;
}

/**
 * Each call gets its own database. The law is followed and the legal value approved before any
 * scan, because a finding needs both a matching title and a value resting on that law.
 */
function scanner(first: World = {}) {
  const { db } = testDatabase();
  const start = systemContext(db, at('07:00').toISOString());
  ekleMevzuatIzlemeSecimi(
    start,
    { belgeTur: 'kanun', belgeNo: '193', maddeAnahtari: '', maddeEtiketi: null, ad: 'GVK' },
    'Deneme',
  );
  // The basis below names GVK, the short name given to law 193 above; this is the value that
  // findings are expected to point to.
  const value = { code: 'GV_TARIFE_ORAN_1', name: 'Oran', value: '15', validFrom: '2026-01-01' };
  const kind = { category: 'gv', valueType: 'oran', basis: 'GVK md. 103', enteredBy: '' } as const;
  saveWithHistory(legalParameters, { ...value, ...kind, status: 'onayli' }, start);
  const world: World = {
    page: PAGE,
    rulings: [ruling(1)],
    ...first,
  };
  // The callback reads `world` at each request, so assigning to it after a scan changes what the
  // next scan sees.
  const { asked, client } = clientOf((address) => {
    if (address.includes('/kanun/filterList'))
      return listAnswer([{ id: 433, kanunNo: '193', title: 'GELİR VERGİSİ KANUNU' }]);
    if (address.includes('/ozelge/list')) {
      if (typeof world.rulings === 'number') return world.rulings;
      // The rulings are asked for in more than one order. Just the request sorted by id gets
      // `byId`; without it both orders get the same list.
      if (world.byId && address.includes('sortFieldName=id')) return listAnswer(world.byId, { last: true });
      return listAnswer(world.rulings ?? [], { last: !world.more });
    }
    // The front page has its own entry; an address without one yields undefined.
    return address === 'https://www.resmigazete.gov.tr/'
      ? world.page
      : world.at?.[address.split('.tr/')[1] ?? ''];
  });
  return {
    db,
    world,
    asked,
    async scan(
      clock: string,
      { elle = false, izinli = true, day = DAY, steps = [] as TaramaEkAdimi[] } = {},
    ) {
      // Cleared per scan, so `asked` lists the requests of the latest scan alone.
      asked.length = 0;
      const now = at(clock, day);
      const plan = await getirTarama(client, db, now, elle, String);
      // A skipped scan saves nothing and returns the reason by itself, which lets a test tell
      // waiting from a scan that failed.
      if (plan.atla) return { atla: plan.atla };
      return kaydetTarama(systemContext(db, now.toISOString()), plan, day, { izinli }, steps);
    },
    // Inside the arrow function `findings` is the imported table, not this property.
    findings: () => db.select().from(findings).all(),
  };
}

test("a scan stores the day's issue and writes down which legal values it may touch, once", async () => {
  const { db, scan, findings: found, world } = scanner();
  // One ruling was read and yet `yeniOzelge` is 0: the first load of a law fills the archive and
  // is not reported as news. The one matching title gives `eslesen` 1.
  expect(await scan('08:30')).toMatchObject({
    tarandi: true,
    yeniOzelge: 0,
    eslesen: 1,
    durum: { durum: 'yeni_sayi', ogeSayisi: 1 },
    tarama: {
      durum: 'basarili',
      ileti:
        'Resmî Gazete: 30.12.2026 tarihli ve 33477 sayılı Resmî Gazete kaydedildi: 1 başlık (1 Tebliğ). 1 yeni "Parametre değişmiş olabilir" bulgusu Risk Masası\'na yazıldı. Özelge: 1 izlenen kanun için 1 özelge okundu: 0 yeni. 1 özelge bu kanunların ilk yüklemesi olduğu için arşive alındı, değişiklik sayılmadı.',
    },
  });
  expect(found()).toMatchObject([
    {
      title: 'Parametre değişmiş olabilir: Gelir vergisi',
      sourceRef: 'legal_parameters:GV_TARIFE_ORAN_1',
      severity: 'yuksek',
      basis:
        '30.12.2026 tarihli ve 33477 sayılı Resmî Gazete, sıra 1: https://www.resmigazete.gov.tr/eskiler/2026/12/20261230-1.htm',
    },
  ]);

  // Ruling 2 joins a law that has been loaded before, so now it counts as new. The Gazette page is
  // the same, so the number of findings must stay at 1.
  world.rulings = [ruling(2), ruling(1)];
  expect(await scan('12:00', { elle: true })).toMatchObject({ yeniOzelge: 1, durum: { durum: 'degismedi' } });
  expect(okuYeniOzelgeler(db)).toMatchObject([{ tarama: DAY, baslik: 'Özelge 2', kanunNo: '193' }]);
  expect(found()).toHaveLength(1);
});

// After the answers, the columns are the state of the whole scan, of the Gazette check, and of the
// Gazette step within the scan. When one source works and the other doesn't, the scan is `kismen`;
// it is `hata` when both fail.
test.each([
  [
    'the issue is not out yet',
    { page: gazettePage('29 Aralık 2026', 33476, INCOME_TAX) },
    'kismen',
    'henuz_yok',
    'atlandi',
  ],
  ['the site is down', { page: 503 }, 'kismen', 'hata', 'hata'],
  ['both sites are down', { page: 503, rulings: 503 }, 'hata', 'hata', 'hata'],
  ['the rulings are refused', { rulings: 403 }, 'kismen', 'yeni_sayi', 'tamam'],
] as const)('%s: the day is not done', async (_, answers, scanState, checkState, step) => {
  const { db, scan } = scanner(answers as never);
  expect(await scan('08:30')).toMatchObject({
    tarandi: false,
    durum: { durum: checkState },
    tarama: { durum: scanState, basariliZaman: null, gazete: { durum: step } },
  });
  // The scan and the Gazette check keep separate success times. In the last row the issue was
  // stored at 08:30, so the check has its time although the scan as a whole has none.
  expect(okuDenetimDurumu(db)?.basariliZaman ?? null).toBe(
    checkState === 'yeni_sayi' ? at('08:30').toISOString() : null,
  );
});

test('after a failure of the rulings the Gazette is not read again, and the rulings after a while', async () => {
  const { scan, world, asked } = scanner({ rulings: 503 });
  await scan('08:30');
  // Fifteen minutes after the failure is too early and 75 minutes, below, is late enough; the
  // pause lies somewhere between.
  expect(await scan('08:45')).toEqual({ atla: expect.stringContaining('yeniden deneme için bekleniyor') });
  world.rulings = [ruling(1)];
  // The match from 08:30 still counts although the Gazette is not asked again, as the missing
  // front page in `asked` shows.
  expect(await scan('09:45')).toMatchObject({ tarandi: true, eslesen: 1, tarama: { durum: 'basarili' } });
  expect(asked).not.toContain('/');
});

test("a reader's look leaves the day's findings to the next scan", async () => {
  const { scan, findings: found, world } = scanner();
  // Without the permission the issue may be seen, but no finding is written and the day stays
  // open.
  expect(await scan('08:30', { izinli: false })).toMatchObject({
    tarandi: false,
    durum: { ileti: expect.stringContaining('düzenleme yetkisi gerekir') },
    tarama: { basariliZaman: null },
  });
  expect(found()).toHaveLength(0);
  // The next day's issue holds a title that matches nothing. The single finding after this scan
  // can therefore come just from the issue of the day before.
  world.page = gazettePage('31 Aralık 2026', 33478, { '20261231-1.htm': 'Karar' });
  expect(await scan('08:30', { day: '2026-12-31' })).toMatchObject({ tarandi: true });
  expect(found()).toHaveLength(1);
});

test('a step that others added may fail without harm to the scan', async () => {
  const { db, scan } = scanner();
  // Writes a setting and then throws, so the test can see what happens to the half-done work of a
  // failing step.
  const failing: TaramaEkAdimi = (repo) => {
    yazAyar(repo, { kip: 'kapali', saat: '10:00' });
    throw new Error('teknik');
  };
  expect(await scan('08:30', { steps: [failing] })).toMatchObject({
    tarandi: true,
    tarama: { durum: 'kismen', ileti: expect.stringContaining('Ek denetim adımı başarısız oldu') },
  });
  // Version 0 shows that the step's write was undone, and the one stored issue that the scan's own
  // work was kept.
  expect([okuAyar(db).surum, listMevzuatGazeteSayilari(db, 9).length]).toEqual([0, 1]);
});

test('issues of days without a scan are read later, repeated ones too', async () => {
  const { db, scan, world } = scanner();
  await scan('08:30');
  const link = (day: string) => `<a title="Önceki Sayı" href="/${day}">x</a>`;
  // The link is HTML, hence `&amp;`, while the keys of `world.at` hold the decoded `&`. It names
  // the second repeated issue, but an answer exists just for the first, which must be found
  // nonetheless.
  const repeated = '<a title="Son Mükerrer Gazete" href="/fihrist?tarih=2026-12-30&amp;mukerrer=2">x</a>';
  const page = (day: string, no: number, file: string, links = '') =>
    gazettePage(day, no, { [file]: 'Karar' }, links);
  // The walk goes back from 2 January to 1 January and then meets 30 December, which the first
  // scan has stored.
  world.page = page('2 Ocak 2027', 2, '20270102-1.htm', link('01.01.2027') + repeated);
  world.at = {
    '01.01.2027': page('1 Ocak 2027', 1, '20270101-1.htm', link('30.12.2026')),
    'fihrist?tarih=2026-12-30&mukerrer=1': page('30 Aralık 2026', 33477, '20261230M1-1.htm'),
  };
  expect(await scan('08:30', { day: '2027-01-02' })).toMatchObject({
    tarandi: true,
    tarama: {
      durum: 'kismen',
      ileti: expect.stringContaining(
        'okundu: 01.01.2027, 30.12.2026 (mükerrer). Daha önce bakılmamış sayıların',
      ),
    },
  });
  // Newest day first, and on the same day the repeated issue before the regular one.
  expect(listMevzuatGazeteSayilari(db, 9).map(({ tarih, mukerrer }) => [tarih, mukerrer])).toEqual([
    ['2027-01-02', 0],
    ['2027-01-01', 0],
    [DAY, 1],
    [DAY, 0],
  ]);
});

test('issues of a long absence are read over several scans, with the repeated ones of the last day before it', async () => {
  const { db, scan, world, findings: found } = scanner();
  await scan('08:30');
  // Built in UTC because `dotted` cuts the day out of `toISOString`; local midnights could shift
  // it by one. 3 January becomes `03.01.2027`.
  const days = Array.from({ length: 20 }, (_, index) => new Date(Date.UTC(2027, 0, index + 1)));
  const dotted = (day: Date) => day.toISOString().slice(0, 10).split('-').reverse().join('.');
  const page = (index: number) => {
    // The first page has no predecessor in the array, so its link leads to 30 December, the last
    // day scanned before the absence.
    const before = days[index - 1];
    const link = `<a title="Önceki Sayı" href="/${before ? dotted(before) : '30.12.2026'}">x</a>`;
    const later = '<a title="Son Mükerrer Gazete" href="/fihrist?tarih=2027-01-03&amp;mukerrer=1">x</a>';
    return gazettePage(
      `${index + 1} Ocak 2027`,
      index + 1,
      { [`202701${index}-1.htm`]: 'Gelir Vergisi Genel Tebliği' },
      link + later,
    );
  };
  world.at = Object.fromEntries(days.map((day, index) => [dotted(day), page(index)]));
  const own = '<a href="/fihrist?tarih=2026-12-30&amp;mukerrer=1">x</a>';
  // When first scanned, this page had no link to a repeated issue. It has one now, so that issue
  // is found just by looking at the old day again.
  world.at['30.12.2026'] = gazettePage('30 Aralık 2026', 33477, INCOME_TAX, own);
  world.at['fihrist?tarih=2026-12-30&mukerrer=1'] = gazettePage('30 Aralık 2026', 33477, {
    '20261230M1-1.htm': 'Gelir Vergisi Genel Tebliği',
  });
  world.at['fihrist?tarih=2027-01-03&mukerrer=1'] = gazettePage('3 Ocak 2027', 3, {
    '20270103M1-1.htm': 'Karar',
  });
  // Index 18 is 19 January. The gap is too long for one scan, so this one must end as `kismen` and
  // leave issues for the next.
  world.page = page(18);
  expect(await scan('08:30', { day: '2027-01-19' })).toMatchObject({
    tarama: { durum: 'kismen', ileti: expect.stringContaining('kalanlar sonraki taramalarda okunacak') },
  });
  world.page = page(19);
  expect(await scan('08:30', { day: '2027-01-20' })).toMatchObject({ tarama: { durum: 'basarili' } });
  // The first issue, twenty of January and the repeated ones of 30 December and 3 January make 23.
  // Findings come to 22, since the repeated issue of 3 January has the title `Karar`, which
  // touches no value.
  expect(listMevzuatGazeteSayilari(db, 99)).toHaveLength(1 + 20 + 2);
  expect(found()).toHaveLength(1 + 20 + 1);
});

test('a ruling that is put up long after its date is found', async () => {
  const { db, scan, world } = scanner({ rulings: [] });
  const repo = systemContext(db, at('07:00').toISOString());
  // With a stored ruling the law no longer counts as a first load, so a ruling that turns up now
  // is news. Ruling 60 is dated 2022 and must not be passed over for its age.
  kaydetMevzuatSurumu(repo, testRuling(50, { tarih: DAY }), 'Deneme');
  world.rulings = [ruling(60, '2022-05-05'), ruling(50)];
  expect(await scan('08:30')).toMatchObject({ yeniOzelge: 1 });
  // What somebody downloads in between doesn't hide those before it.
  kaydetMevzuatSurumu(repo, testRuling(80, { tarih: DAY }), 'Deneme');
  // Ruling 80 is stored already and 60 came with the last scan, which leaves 70 as the new one. A
  // search that stopped at the highest stored id would miss it.
  world.byId = [ruling(80), ruling(70, '2021-05-05'), ruling(60, '2022-05-05')];
  expect(await scan('09:30', { elle: true })).toMatchObject({ yeniOzelge: 1 });
});

test('rulings that a scan could not reach stay missing until a download covers their days', async () => {
  // The archive ends with a ruling of 1 December and the list has further pages, so the days
  // between that date and the rulings read remain uncertain.
  const { db, scan, world } = scanner({ more: true });
  const repo = systemContext(db, at('07:00').toISOString());
  kaydetMevzuatSurumu(repo, testRuling(50, { tarih: '2026-12-01' }), 'Deneme');
  const told = expect.stringContaining('Özelge arşivi 01.12.2026 tarihine kadar tam;');
  expect(await scan('08:30')).toMatchObject({ tarandi: false, tarama: { ileti: told } });
  // A complete list finishes the day's scan but does not close the gap left earlier, so the same
  // message is expected again.
  world.more = false;
  expect(await scan('09:00')).toMatchObject({ tarandi: true, tarama: { ileti: told } });
  const counts = { okunanSayfa: 1, okunan: 1, yeni: 0, degismeyen: 1, atlanan: 0 };
  // A finished download of law 193 for exactly the days of the gap. Both writes below use it and
  // differ in `guncelleme` alone, so the time of the run decides whether those days are covered.
  const download: Parameters<typeof yazOzelgeTam>[1] = {
    ...counts,
    id: 'a',
    ileti: '',
    durum: 'tamamlandi',
    kanunNolari: ['193'],
    baslangic: '2026-12-01',
    bitis: DAY,
    baslama: repo.now,
    guncelleme: repo.now,
    sayfa: 1,
    toplamSayfa: 1,
    suankiAy: null,
    sonTamamlananAy: null,
    sunucuSuzgeci: true,
    sinirAsildi: false,
  };
  // Asked for the whole month on one of its first days.
  yazOzelgeTam(repo, { ...download, guncelleme: at('07:00', '2026-12-02').toISOString() });
  expect(await scan('09:30', { elle: true })).toMatchObject({ tarama: { ileti: told } });
  yazOzelgeTam(repo, download);
  expect(await scan('10:00', { elle: true })).toMatchObject({ tarama: { ozelgeBoslugu: null } });
});

// The set minute itself is due. A success at 08:31 today settles the day, while one at 23:59 the
// evening before does not.
test.each([
  ['08:29', { kip: 'sabah', saat: '08:30' }, null, false],
  ['08:30', { kip: 'sabah', saat: '08:30' }, null, true],
  ['23:00', { kip: 'kapali', saat: '08:30' }, null, false],
  ['09:00', { kip: 'sabah', saat: '08:30' }, at('08:31').toISOString(), false],
  ['09:00', { kip: 'sabah', saat: '08:30' }, at('23:59', '2026-12-29').toISOString(), true],
] as const)('at %s with %j after a scan at %s it is time: %s', (clock, setting, basariliZaman, due) => {
  expect(denetimZamaniGeldiMi(at(clock), setting, { basariliZaman })).toBe(due);
});

test('a setting that can not be read is the default, each half on its own', () => {
  const { db } = testDatabase();
  const repo = systemContext(db, at('07:00').toISOString());
  expect(okuAyar(db)).toEqual({ kip: 'sabah', saat: '08:30', surum: 0 });
  // `24:00` is no valid time, so reading falls back to 08:30 but keeps `kapali`. The last argument
  // is the version the writer expects: 0 fits and gives 1, and the 7 below must be refused.
  expect(yazAyar(repo, { kip: 'kapali', saat: '24:00' }, 0)).toBe(1);
  expect(okuAyar(db)).toEqual({ kip: 'kapali', saat: '08:30', surum: 1 });
  expect(() => yazAyar(repo, { kip: 'sabah', saat: '09:00' }, 7)).toThrow();
  expect(okuTaramaDurumu(db)).toMatchObject({ durum: 'yok', gazete: { durum: 'atlandi' }, eslesen: 0 });
});
