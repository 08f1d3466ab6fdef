/*
 * Checks the bank rating end to end: a template file is picked and stored, inputs are saved, and
 * the state or the report text is read back through the router. Each test starts from its own call
 * of rated, so templates and inputs do not leak between tests. Within a test the order matters,
 * since each call builds on what the earlier ones stored.
 */
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { like } from 'drizzle-orm';
import { expect, test } from 'vitest';
import { BANKA_RATING_REPORT_CODE } from '#shared/rapor/codes.ts';
import { systemContext } from '../../db/history/save.ts';
import { settings } from '../../db/schema/index.ts';
import { putSetting } from '../../db/stores/settings.ts';
import { TEST_TIME, testFolder } from '../../testing/test-core.ts';
import { reportText } from '../../testing/test-reports.ts';
import { testTwoYears } from '../../testing/two-years.ts';

const help = readFileSync(
  new URL('../../../renderer/yardim/konular/banka-derecelendirme.md', import.meta.url),
  'utf8',
);
/**
 * The tests load the very example that users read in the help, so an edit there that breaks the
 * template's form or its points fails here.
 */
const HELP_EXAMPLE = /```json\n(.*?)```/s.exec(help)?.[1] ?? '';

async function rated() {
  const { core, owner, companyId } = await testTwoYears();
  // The path is queued before the call because the load handler asks for a file while it runs and
  // takes the queued pick.
  const load = (text: string) => {
    const path = join(testFolder(), 'sablon.json');
    writeFileSync(path, text);
    core.shell.picks.push([path]);
    return owner.call('bankaRating.sablonYukle', {});
  };
  return { core, owner, companyId, load, state: () => owner.call('bankaRating.durum', { companyId }) };
}

test('the example of the help loads; a grade is given only once every row has its points', async () => {
  const { owner, companyId, load, state } = await rated();
  expect(await state()).toMatchObject({ durum: 'sablon_yok', toplam: { value: null } });
  // The leading byte order mark stands for files saved by editors that add one; it must not make
  // the JSON unreadable.
  expect(await load(`\uFEFF${HELP_EXAMPLE}`)).toEqual({ status: 'ok', ad: 'Örnek cetvel', satirSayisi: 2 });
  // Only one of the two rows has points yet: 30 of 100, so the total is partial and the grade
  // stays open.
  expect(await state()).toMatchObject({
    toplam: { value: '30', status: 'kismi' },
    enYuksek: { value: '100' },
    not: { etiket: null },
  });

  // No version is sent. The first save passes because nothing is stored yet; the second meets a
  // stored version it did not name and is refused.
  const save = () => owner.call('bankaRating.girdiKaydet', { companyId, nitel: { Y1: 'Var' } });
  await save();
  await expect(save()).rejects.toMatchObject({ code: 'SURUM_CAKISMASI' });
  await expect(load('{')).rejects.toThrow('geçerli bir JSON değil');
  await expect(load(HELP_EXAMPLE.replace('"agirlik": 40', '"agirlik": "çok"'))).rejects.toThrow(
    '(satirlar › 1 › agirlik)',
  );
  // The rejected templates left the stored one in place, and the choice adds 40 points to the 30:
  // a total of 70 with a grade.
  expect(await reportText(owner, BANKA_RATING_REPORT_CODE, { sirket: companyId })).toContain(
    'Toplam puan 70, şablondaki en yüksek puan 100; not: B.',
  );
});

test('what was typed for one period grades no other; what belongs to none says so', async () => {
  const { owner, companyId, load, state, core } = await rated();
  await load(HELP_EXAMPLE);
  const periods = await owner.call('periods.list', { companyId });
  const of = async (year: number) => {
    // Passing the period by its id makes the state read that period's inputs instead of those of
    // the latest analysis.
    const periodId = periods.find((period) => period.year === year)?.id ?? '';
    const { girdi, uyarilar } = await owner.call('bankaRating.durum', { companyId, periodId });
    return [girdi.nitel, uyarilar.length];
  };
  const repo = systemContext(core.database.db, TEST_TIME);
  // Written straight to the settings, as no call makes a key without a period here. The state
  // falls back to it for 2025 and adds one warning.
  putSetting(repo, `banka.rating.girdi.${companyId}`, { nitel: { Y1: 'Yok' }, elle: {} });
  expect(await of(2025)).toEqual([{ Y1: 'Yok' }, 1]);
  // Without this the 2024 check below would fall back to the same record and not come out empty.
  core.database.db.delete(settings).where(like(settings.key, 'banka.rating.girdi%')).run();
  // No period is named, so the save goes to the period of the latest analysis, which is 2025.
  await owner.call('bankaRating.girdiKaydet', { companyId, nitel: { Y1: 'Var' } });
  expect([await of(2025), await of(2024)]).toEqual([
    [{ Y1: 'Var' }, 0],
    [{}, 0],
  ]);
  expect((await state()).girdi.nitel).toEqual({ Y1: 'Var' });
});

test('what was typed for one indicator grades no other that bears its code in the next template', async () => {
  const { owner, companyId, load, state } = await rated();
  await load(HELP_EXAMPLE);
  await owner.call('bankaRating.girdiKaydet', { companyId, nitel: { Y1: 'Var' } });
  const ad = /"kod": "Y1",\s*"ad": "([^"]+)"/.exec(HELP_EXAMPLE)?.[1] ?? '';
  // Only the template's name changes. Y1 still asks the same thing, so its choice is kept without
  // a warning.
  await load(HELP_EXAMPLE.replace('Örnek cetvel', 'Yeni sürüm'));
  expect(await state()).toMatchObject({ girdi: { nitel: { Y1: 'Var' } }, uyarilar: [] });
  // The code Y1 now stands for another indicator. Its old choice is dropped, the row is named in a
  // warning and the grade is open again.
  await load(HELP_EXAMPLE.replace(ad, 'Karşılıksız çek'));
  expect(await state()).toMatchObject({
    girdi: { nitel: {} },
    not: { etiket: null },
    uyarilar: [expect.stringContaining('Karşılıksız çek')],
  });
});

test('each row says why it has no points', async () => {
  const { owner, companyId, load, state } = await rated();
  // The upper bound is exclusive: 10 lies outside both bands. The second band gives 0 points,
  // which must count as a score and not as a missing one.
  const esikler = [
    { ust: 4, puan: 1 },
    { alt: 4, ust: 10, puan: 0 },
  ];
  const row = (kod: string, kaynak: object) => ({
    kod,
    ad: kod,
    grup: 'G',
    tur: 'nicel',
    agirlik: 5,
    kaynak,
    esikler,
  });
  const typed = { tur: 'elle', birim: 'yil' };
  // The expected list below follows this order. The code "constructor" is also a property that
  // every plain object inherits, so a careless lookup would find a value nobody typed.
  const satirlar = [
    row('percent', { tur: 'oran', kod: 'NET_MARJ', birim: 'yuzde' }),
    row('unit', { tur: 'oran', kod: 'NET_MARJ', birim: 'kat' }),
    row('unknown', { tur: 'oran', kod: 'YOK', birim: 'kat' }),
    ...['constructor', 'text', 'outside'].map((kod) => row(kod, typed)),
  ];
  await load(JSON.stringify({ ad: 'A', kaynak: 'K', surum: 1, satirlar }));
  await owner.call('bankaRating.girdiKaydet', { companyId, elle: { text: 'abc', outside: '10' } });
  // A reason wins over the points, so the "0" of the first row also shows that it has no reason.
  expect((await state()).satirlar.map(({ puan, neden }) => neden ?? puan.value)).toEqual([
    '0',
    'Şablon birimi (kat) ile analizdeki oran birimi (%) uyuşmadığı için puanlanamadı.',
    'YOK oranı analiz sonuçlarında bulunamadı.',
    'Bu satırın değeri henüz girilmedi.',
    'Değer sayı olarak okunamadı.',
    'Değer (10 yıl) şablonun eşik tablosundaki aralıkların dışında kaldı; puanlanamadı.',
  ]);
});
