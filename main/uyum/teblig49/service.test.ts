/*
 * Puts amounts per item through the teblig49 calls and checks what follows from them: open
 * findings, deadlines, alerts, the printed report and the note that a saved check is outdated.
 * Each test sets up its own data with testAnalyses and then acts in a fixed order, because a later
 * save, an archived row or a moved clock changes what the next call returns. Amounts are in minor
 * units, so 750_000_00 is printed as 750.000,00. The clock is set by hand where a result depends
 * on the day.
 */
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { TEBLIG49_REPORT_CODE } from '#shared/rapor/codes.ts';
import { textPdf } from '#workers/parse/testing/sample-files.ts';
import { alerts } from '../../db/schema/index.ts';
import { testAnalyses } from '../../testing/test-analyses.ts';
import { testFolder } from '../../testing/test-core.ts';
import { reportText } from '../../testing/test-reports.ts';

test('a saved check keeps its result and opens a finding that a later one resolves; deadlines count from the year end', async () => {
  const { owner, books, companyId } = await testAnalyses();
  const { id: periodId } = books.period(companyId, 2025, 6);
  // The year 2030 is wrong on purpose: the chosen period belongs to 2025, and the saved check must
  // take its year from there.
  const save = (tutarlar: Record<string, number>, kaynak: 'elle' | 'pdf' = 'elle') =>
    owner.call('teblig49.kaydet', {
      kaynak,
      girdi: { companyId, periodId, yil: 2030, vergiTuru: 'KV', tutarlar },
    });
  const open = async () => (await owner.call('bulgu.liste', { companyId })).items.map(({ title }) => title);
  // However large it is, an amount under g3 alone doesn't count as an item of a KV return, so
  // there is nothing to save.
  await expect(save({ g3: 900_000_00 })).rejects.toThrow('en az bir kalem');
  // A check that is said to come from a PDF must name its file.
  await expect(save({ a9: 1 }, 'pdf')).rejects.toThrow('dosya adı');

  const saved = await save({ a9: 750_000_00, b2: 0 });
  expect(saved).toMatchObject({
    yil: 2025,
    raporSonGunu: '2026-06-30',
    dogrulanmali: true,
    gecici: false,
    tutarlar: { a9: 750_000_00 },
  });
  expect(saved.sonuc?.ceza.ust.value).toBe('4000000');
  expect(await open()).toEqual(['Kurumlar Vergisi 2025: YMM tasdik raporu zorunlu']);
  // One minor unit above 500.000,00 is enough here, and a4 has a longer term than a9: 31 July
  // instead of 30 June.
  expect((await save({ a4: 500_000_01 })).raporSonGunu).toBe('2026-07-31');
  // An amount of exactly 500.000,00 does not exceed the threshold. This check is the last one
  // saved for the same period, so its answer resolves the finding that the earlier ones had
  // opened.
  await save({ a9: 500_000_00 });
  expect(await open()).toEqual([]);
  // The first check still prints its own amount and verdict, although a later one now speaks for
  // the return.
  expect(await reportText(owner, TEBLIG49_REPORT_CODE, { kayit: saved.id })).toMatch(
    /750\.000,00.*TASDİK ZORUNLU/,
  );

  await owner.call('teblig49.arsivle', { id: saved.id, version: 1, status: 'arsiv', reason: 'Yenisi var' });
  // Three checks were saved and one is archived, which leaves two; the two refused saves left no
  // row.
  expect(await owner.call('teblig49.liste', { companyId })).toHaveLength(2);
});

test('the check of the whole year speaks for it, and an earlier one again once that is archived', async () => {
  const { owner, books, companyId } = await testAnalyses();
  const save = (month: number, a9: number) =>
    owner.call('teblig49.kaydet', {
      kaynak: 'elle',
      girdi: {
        companyId,
        periodId: books.period(companyId, 2025, month).id,
        yil: 2025,
        vergiTuru: 'KV',
        tutarlar: { a9 },
      },
    });
  const open = async () => (await owner.call('bulgu.liste', { companyId })).items.length;
  const { id } = await save(12, 100);
  // June is saved after December and is far above the threshold, yet no finding opens: the check
  // with the later figures decides before the order of saving does.
  const june = await save(6, 750_000_00);
  expect(await open()).toBe(0);
  const file = { companyId, title: '2025 dosyası', taxKind: 'KV', year: 2025, phase: 'hazirlik' } as const;
  const { id: fileId } = await owner.call('ymm.dosyaKaydet', file);
  const { tasdik } = await owner.call('ymm.dosyaDetay', { companyId, id: fileId });
  // The adviser's file has no period of its own and finds the check by company, year and tax, so
  // it must choose the same one as the findings do.
  expect(tasdik?.lastCheck?.id).toBe(id);
  const archive = { version: 1, status: 'arsiv', reason: 'Yanlış' } as const;
  await owner.call('teblig49.arsivle', { id, ...archive });
  // With December archived, June is the latest active check, and its 750.000,00 opens the finding
  // without a new save.
  expect(await open()).toBe(1);
  await owner.call('teblig49.arsivle', { id: june.id, ...archive });
  expect(await open()).toBe(0);
});

test('a year without thresholds is not judged, and income tax is due a month earlier', async () => {
  const { owner } = await testAnalyses();
  // No company is given: a check can be evaluated on the year and the amounts alone. A single
  // minor unit under gu1 already makes certification necessary in 2025.
  const girdi = (yil: number) => ({ yil, vergiTuru: 'GV', tutarlar: { gu1: 1 } }) as const;
  expect(await owner.call('teblig49.degerlendir', girdi(2024))).toMatchObject({
    durum: 'eksik',
    sonuc: null,
  });
  // Evaluating 2024 gives an answer without a result, but saving it is refused, so no record
  // without a verdict arises.
  await expect(owner.call('teblig49.kaydet', { kaynak: 'elle', girdi: girdi(2024) })).rejects.toThrow(
    'tanımlı değil',
  );
  expect(await owner.call('teblig49.degerlendir', girdi(2025))).toMatchObject({
    sonuc: { tasdikZorunlu: true },
    sureler: { uygulananSonGun: '2026-05-31' },
  });
});

test('a report that is due is told of once, from a month before until its finding is resolved', async () => {
  const { core, owner, companyId } = await testAnalyses();
  const save = (a9 = 90_000_000_00) =>
    owner.call('teblig49.kaydet', {
      kaynak: 'elle',
      girdi: { companyId, yil: 2025, vergiTuru: 'KV', tutarlar: { a9 } },
    });
  await save();
  // Sets the clock before the scan, because the scan measures the distance to the last day from
  // it. The alerts that aren't closed are then read, and the part of the title behind the dash
  // tells how many days are left or past.
  const noticesOn = async (day: string) => {
    core.setNow(`${day}T10:00:00.000Z`);
    await core.yonetim.alerts.scan();
    return core.database.db
      .select()
      .from(alerts)
      .all()
      .flatMap(({ kind, entityTable, status, title }) =>
        kind === 'vade' && entityTable === 'findings' && status !== 'kapandi' ? title.split(' — ')[1] : [],
      );
  };
  expect(await noticesOn('2026-05-30')).toEqual([]);
  // 30 June less 30 days is 31 May, so the day before is still silent.
  expect(await noticesOn('2026-05-31')).toEqual(['son gün 30 gün sonra (30.06.2026)']);
  // The list still has one entry: the alert from May now carries the new text, and no second one
  // stands beside it.
  expect(await noticesOn('2026-07-03')).toEqual(['3 gün geçti (30.06.2026)']);
  const [finding] = (await owner.call('bulgu.liste', { companyId })).items;
  if (finding)
    await owner.call('bulgu.cozuldu', {
      id: finding.id,
      version: finding.version,
      reason: 'Rapor verildi',
    });
  expect(await noticesOn('2026-07-04')).toEqual([]);
  // Saving the same figures again must not bring back the reminder of a report that somebody has
  // marked as delivered.
  await save();
  expect(await noticesOn('2026-07-05')).toEqual([]);
});

test('a last day on a Sunday moves to the working day behind it, and a check of the wrong return says so', async () => {
  const { core, owner, companyId } = await testAnalyses();
  const girdi = { companyId, yil: 2025, vergiTuru: 'GV', tutarlar: { gu1: 1 } } as const;
  const { id, sonuc } = await owner.call('teblig49.kaydet', { kaynak: 'elle', girdi });
  // The company pays corporate tax, so a GV check is still made but carries a warning.
  expect(sonuc?.uyarilar[0]).toContain('kurumlar vergisini seçin');
  const report = await reportText(owner, TEBLIG49_REPORT_CODE, { kayit: id });
  expect(report).toContain('tatil nedeniyle 01.06.2026');
  // 31 May 2026 is a Sunday, so the last day becomes Monday, 1 June. Both the report and the
  // notice have to name the moved day.
  core.setNow('2026-06-01T07:00:00.000Z');
  await core.yonetim.alerts.scan();
  const { items } = await owner.call('bildirim.list', {});
  expect(items.map(({ title }) => title).join()).toContain('(01.06.2026)');
});

test('a saved check tells that a threshold was corrected since', async () => {
  const { owner, companyId } = await testAnalyses({ seeded: true });
  const { id, sonuc } = await owner.call('teblig49.kaydet', {
    girdi: { companyId, yil: 2025, vergiTuru: 'KV', tutarlar: { a9: 550_000_00 } },
    kaynak: 'elle',
  });
  expect(sonuc?.uyarilar.join()).not.toContain('artık kayıtlara uymuyor');
  // The correction holds from July 2025 and so covers the end of the year that was checked. The
  // saved 550.000,00 lies above the old threshold of 500.000,00 and below the new one of
  // 560.000,00.
  const corrected = { code: 'TEBLIG49_ESIK_KALEM', value: '560000', validFrom: '2025-07-01' };
  await owner.call('uyum.parametreDuzenle', { ...corrected, reason: 'Tebliğ' });
  expect(await owner.call('teblig49.kayit', { id })).toMatchObject({
    outdated: expect.stringMatching(/500\.000,00.*560\.000,00/),
    sonuc: { uyarilar: expect.arrayContaining([expect.stringContaining('artık kayıtlara uymuyor')]) },
  });
});

test('a saved check tells that its return was corrected since', async () => {
  const { core, owner, companyId } = await testAnalyses();
  const file = (day: string) => {
    core.setNow(`${day}T07:00:00.000Z`);
    const filed = { companyId, kind: 'kurumlar', periodLabel: '2025', status: 'verildi' } as const;
    return owner.call('beyanname.kaydet', { ...filed, filedAt: day, totals: { matrahMinor: 100 } });
  };
  await file('2026-04-20');
  core.setNow('2026-04-21T07:00:00.000Z');
  const girdi = { companyId, yil: 2025, vergiTuru: 'KV', tutarlar: { a9: 400_000_00 } } as const;
  await owner.call('teblig49.kaydet', { girdi, kaynak: 'elle' });
  const outdated = async () => (await owner.call('teblig49.liste', { companyId })).map((row) => row.outdated);
  expect(await outdated()).toEqual([null]);
  // A second filing for the same year takes the place of the first, after the check was saved on
  // 21 April.
  await file('2026-05-12');
  expect(await outdated()).toEqual([expect.stringContaining('beyannamesi değişti')]);
  core.setNow('2026-05-13T07:00:00.000Z');
  await owner.call('teblig49.kaydet', { girdi, kaynak: 'elle' });
  // The list has the newest check first: the one made after the correction is current, the one
  // before it stays outdated.
  expect(await outdated()).toEqual([null, expect.any(String)]);
  // One that was read from the return itself isn't outdated by a note that somebody adds to the record.
  const pdf = { dosyaAdi: 'kv.pdf', sha256: 'a'.repeat(64) };
  await owner.call('teblig49.kaydet', { girdi, kaynak: 'yuklenen', pdf });
  core.setNow('2026-05-14T07:00:00.000Z');
  const [inForce] = await owner.call('beyanname.liste', { companyId, kinds: ['kurumlar'] });
  // The defaults are there for the type, since the first entry of a list may be undefined. The id
  // and version make the next call change this record instead of filing another.
  const { id = '', version = 0, filedAt = null } = inForce ?? {};
  const again = { companyId, id, version, kind: 'kurumlar', periodLabel: '2025', status: 'verildi' } as const;
  await owner.call('beyanname.kaydet', { ...again, filedAt, totals: { matrahMinor: 100 }, note: 'Ödendi' });
  expect((await outdated())[0]).toBeNull();
});

test('a saved check tells that its company has another fiscal year or files another return', async () => {
  const { owner, companyId, books } = await testAnalyses();
  const { id: periodId, version } = books.period(companyId, 2025);
  const girdi = { companyId, periodId, yil: 2025, vergiTuru: 'KV', tutarlar: { a9: 1 } } as const;
  const { id } = await owner.call('teblig49.kaydet', { girdi, kaynak: 'elle' });
  const outdated = async () => (await owner.call('teblig49.kayit', { id })).outdated;
  expect(await outdated()).toBeNull();
  // Every update raises the version of the period by one, so `by` is the number of moves made
  // before.
  const move = (by: number, startDate: string, endDate: string) =>
    owner.call('periods.update', {
      id: periodId,
      version: version + by,
      year: 2025,
      startDate,
      endDate,
      reason: 'Özel hesap dönemi',
    });
  await move(0, '2025-04-01', '2026-03-31');
  // A year that ends on 31 March 2026 instead of 31 December 2025 moves the last day by three
  // months.
  expect(await outdated()).toContain('30.06.2026 idi, bugün 30.09.2026');
  await move(1, '2025-01-01', '2025-12-31');
  // Moving the year back clears the note, so it is worked out on reading and not stored with the
  // check.
  expect(await outdated()).toBeNull();
  const card = await owner.call('companies.get', { id: companyId });
  await owner.call('companies.update', { ...card, companyType: 'SAHIS', companyTypeSince: '2024-01-01' });
  expect(await outdated()).toContain('Şirketin türü değişti');
});

test('a return of another taxpayer than the chosen company is pointed out', async () => {
  const { core, owner } = await testAnalyses();
  const { id: companyId } = await owner.call('companies.create', {
    code: 'CAN',
    name: 'Can',
    taxNo: '1234567890',
  });
  const path = join(testFolder(), 'beyanname.pdf');
  writeFileSync(path, textPdf([[50, 700, 'Vergi Kimlik No 9876543210']]));
  // The input names no path; the picked file comes from this queue, which has to be filled before
  // the call.
  core.shell.picks.push([path]);
  const input = { kaynak: 'pdf', vergiTuru: 'KV', companyId } as const;
  // The number in the PDF differs from the company's 1234567890. The reading is still returned,
  // with a warning added.
  expect(await owner.call('teblig49.pdfOku', input)).toMatchObject({
    okuma: { uyarilar: expect.arrayContaining([expect.stringContaining('seçili şirketinkinden farklı')]) },
  });
});
