/*
 * Runs the download of rulings for a period against a made-up list whose page number gives the
 * month. `downloads` builds a core, replaces fetch and waiting, and returns helpers to start a
 * download, follow its record and count what is stored. The download goes on in the background
 * after the start call returns, so tests either wait for `ended` or hold it at one of its waits.
 * Failures are caused by changing `world` between the steps.
 */
import { expect, test } from 'vitest';
import type { OzelgeTamDurumu } from '#shared/mevzuat/tarama/ozelge-tam.ts';
import { countMevzuatOzelgeleri } from '../../../db/stores/mevzuat/depo/rulings.ts';
import { stopBackgroundWork } from '../../../runtime/background-work.ts';
import { listAnswer, sourceFetch } from '../../../testing/legislation-sources.ts';
import { testCore } from '../../../testing/test-core.ts';
import { setMevzuatKancalari } from '../../runtime.ts';

/**
 * Also the number of pages: page 0 is January 2024, page 14 March 2025 and page 23 December 2025.
 */
const MONTHS = 24;
const PER_PAGE = 2;

/** Two rulings a month from January 2024 on, a month a page: one on law 193, the other on 193 or, unfiltered, on 213. */
function rulingList(page: number, filtered: boolean) {
  // The two rulings of a month fall on the 10th and the 11th, so page 14 gives 2025-03-10 and
  // 2025-03-11.
  const day = (number: number) =>
    `${2024 + Math.floor(page / 12)}-${String((page % 12) + 1).padStart(2, '0')}-${10 + number}`;
  const content =
    page < MONTHS
      ? Array.from({ length: PER_PAGE }, (_, number) => ({
          id: page * PER_PAGE + number,
          title: `Özelge ${page}`,
          kanunNo: number && !filtered ? '213' : '193',
          ozelgeTarih: day(number),
        }))
      : [];
  return listAnswer(content, { totalPages: MONTHS });
}

/**
 * With `filters` false the server ignores the law ids in the request and mixes in rulings on 213.
 */
async function downloads({ filters = true } = {}) {
  const core = await testCore();
  const user = await core.signedIn('sahip');
  // No page has the number -1, so nothing fails until a test names a page.
  const world = { pause: null as null | (() => Promise<void>), fails: -1 };
  const { asked, fetchImpl } = sourceFetch((address, body) => {
    if (address.includes('/kanun/')) return listAnswer([{ id: 433, kanunNo: '193', title: 'GVK' }]);
    const page = Number(/page=(\d+)/.exec(address)?.[1]);
    return page === world.fails ? 503 : rulingList(page, filters && body.includes('433'));
  });
  // Takes the place of the real waiting, so no time passes. Each wait of the download calls
  // `world.pause`, which is where a test can step in.
  setMevzuatKancalari(core.router, { fetchImpl, bekle: async () => world.pause?.() });
  const state = () => user.call('mevzuat.ozelgeTamDurum', {});
  /** The state once the download no longer runs. */
  async function ended(): Promise<OzelgeTamDurumu> {
    for (;;) {
      const now = await state();
      if (now.durum !== 'calisiyor') return now;
    }
  }
  // The doubled 193 must be merged, and 9999 is missing from the law list. The period starts on
  // the first ruling of March and ends between the two of June.
  const range = { kanunNolari: ['193', '193', '9999'], baslangic: '2025-03-10', bitis: '2025-06-10' };
  return {
    core,
    user,
    world,
    asked,
    state,
    ended,
    range,
    // The default applies only to a call without an argument; `{ devam: true }` is sent without
    // laws or dates.
    start: (input: Partial<typeof range> & { devam?: boolean } = range) =>
      user.call('mevzuat.ozelgeTamBaslat', input),
    stored: () => countMevzuatOzelgeleri(core.database.db),
  };
}

test.each([
  ['by the server', true, 7],
  ['here', false, 4],
])("a period's rulings are stored month by month, filtered %s", async (_, filters, okunan) => {
  // March, April and May give two rulings each and June one, as the 11th is past the end: 7.
  // Unfiltered, only those of the 10th are on law 193: 4. The search for the start reads pages 12,
  // 18, 15, 13 and 14 of the 24.
  const { start, ended, stored, asked } = await downloads({ filters });
  expect(await start()).toMatchObject({
    durum: 'calisiyor',
    kanunNolari: ['193', '9999'],
    surdurulebilir: false,
  });
  expect(await ended()).toMatchObject({
    durum: 'tamamlandi',
    yuzde: 100,
    sonTamamlananAy: '2025-06',
    surdurulebilir: false,
    okunan,
    yeni: okunan,
    okunanSayfa: 4,
    ileti: `Tamamlandı: ${okunan} özelge okundu (${okunan} yeni ya da güncellenmiş, 0 değişmemiş). GİB listesinde bulunamayan kanun numaraları: 9999.`,
  });
  expect(stored()).toBe(okunan);
  // The start's page is found by halves, not by reading all before it.
  expect(asked.length).toBeLessThan(14);
});

test('a failure keeps what is stored, and the download goes on where it stopped', async () => {
  const { start, ended, world, asked, stored } = await downloads();
  // Page 16 is May 2025, so March and April are stored by then: four rulings.
  world.fails = 16;
  await start();
  const failed = await ended();
  expect(failed).toMatchObject({
    durum: 'hata',
    okunan: 4,
    suankiAy: '2025-04',
    surdurulebilir: true,
    yuzde: 25,
  });
  world.fails = -1;
  // Emptied so that the indexes below count from the resumed run: first the law lookup, then page
  // 16 directly.
  asked.length = 0;
  await start({ devam: true });
  expect(await ended()).toMatchObject({ durum: 'tamamlandi', okunan: 7, baslama: failed.baslama });
  expect([stored(), asked[1]]).toEqual([7, expect.stringContaining('page=16')]);
  await expect(start({ devam: true })).rejects.toThrow('Sürdürülecek yarım kalmış bir indirme yok.');
});

test('a user stops it; the end of the program leaves it half done', async () => {
  const { start, user, world, state, stored, core, ended } = await downloads();
  /** Waits for ever once a page is stored. */
  const untilStored = () =>
    new Promise<void>((reached) => {
      // Lets the download pass while nothing is stored. On a resumed run rulings are already
      // there, so `reached` fires at its first wait.
      world.pause = async () => {
        if (!stored()) return;
        reached();
        await new Promise(setImmediate);
      };
    });
  let halfway = untilStored();
  await start();
  await expect(start()).rejects.toThrow('zaten sürüyor');
  await halfway;
  expect(await user.call('mevzuat.ozelgeTamIptal', {})).toMatchObject({
    durum: 'iptal',
    surdurulebilir: true,
  });

  halfway = untilStored();
  await start({ devam: true });
  await halfway;
  expect(await stopBackgroundWork(core.database.db, 1000)).toBe(true);
  expect(await state()).toMatchObject({
    durum: 'yarida',
    surdurulebilir: true,
    ileti: expect.stringContaining('İndirme yarıda kaldı'),
  });
  world.pause = null;
  await start({ devam: true });
  // The total is spread over three runs; 7 shows that no page was skipped or counted twice.
  expect(await ended()).toMatchObject({ durum: 'tamamlandi', okunan: 7 });
});

test.each([
  [{ kanunNolari: [] }, 'En az bir kanun numarası yazın'],
  [{ kanunNolari: ['193'] }, 'Başlangıç ve bitiş tarihini seçin.'],
  [{ kanunNolari: ['193'], baslangic: '2025-03-02', bitis: '2025-03-01' }, 'sonra olamaz'],
  [{ kanunNolari: ['1/../9'] }, 'Girilen bilgiler geçerli değil'],
])('%j is refused', async (input, message) => {
  const { start } = await downloads();
  // The start call itself rejects, so there is no record to wait for.
  await expect(start(input)).rejects.toThrow(message);
});

test('laws that the authority does not know end the download with their numbers', async () => {
  const { start, ended, range } = await downloads();
  // The start succeeds, because the numbers are looked up only in the background; the failure
  // appears in the record. No page was read, so there is nothing to resume.
  await start({ ...range, kanunNolari: ['9999'] });
  expect(await ended()).toMatchObject({
    durum: 'hata',
    surdurulebilir: false,
    ileti: expect.stringContaining('hiçbiri (9999) GİB listesinde bulunamadı'),
  });
});

test('without a connection nothing is started', async () => {
  // No fetch is put in place here, unlike in `downloads`, and the state reports the network as
  // closed.
  const core = await testCore();
  const user = await core.signedIn('sahip');
  expect(await user.call('mevzuat.ozelgeTamDurum', {})).toMatchObject({ durum: 'yok', agAcik: false });
  await expect(user.call('mevzuat.ozelgeTamBaslat', { devam: true })).rejects.toThrow(
    'Dış bağlantı bu oturumda kapalı',
  );
});
