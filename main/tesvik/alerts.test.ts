/*
 * Checks what the home screen's summary tells about incentives: deadlines, unanswered assessments
 * and the count of running files. Each test starts its own core with the clock at 10 June 2026,
 * creates records through the calls a user would make, and compares the summary before and after
 * they are settled or archived. The dates in the records are chosen around that day.
 */
import { expect, test } from 'vitest';
import { DD_KODLARI } from '#shared/parametre/doviz/parametreler.ts';
import { testCore } from '../testing/test-core.ts';
import { researchProject } from '../testing/test-research.ts';

const REASON = 'Güncel durum';

test('deadlines of centres and currency papers are told on the home screen and in the summary until they are met', async () => {
  const core = await testCore({ now: '2026-06-10T09:00:00.000Z' });
  const owner = await core.signedIn('sahip');
  const { id: companyId } = await owner.call('companies.create', { code: 'ADA', name: 'Ada' });
  // Against the clock of 10 June the report is nine days late and the renewal is 30 days ahead, so
  // one centre yields both a critical item and a warning.
  const center = await owner.call('argeInd.merkezKaydet', {
    companyId,
    centerKind: 'arge_merkezi',
    name: 'Gebze',
    filePhase: 'basvuruldu',
    minimumRoles: [],
    activityReportDueOn: '2026-06-01',
    renewalDueOn: '2026-07-10',
  });
  // The term in months that the sale's deadline rests on: 20 March plus 3 months is the 20 June
  // expected below.
  await owner.call('uyum.parametreEkle', {
    code: DD_KODLARI.pesinBelgeSuresiAy,
    name: 'Süre',
    category: 'doviz_donusum',
    valueType: 'katsayi',
    value: '3',
    validFrom: '2026-01-01',
    basis: 'TCMB talimatı',
  });
  const file = await owner.call('dovizDonusum.dosyaKaydet', {
    companyId,
    label: 'Mart',
    formDate: '2026-03-01',
  });
  const sale = { companyId, fileId: file.id, currency: 'USD', amountMinor: 900_00, rate: '40.5' } as const;
  const paidAhead = { ...sale, kind: 'ihracat_pesin', saleDate: '2026-03-20' } as const;
  const { id: transactionId } = await owner.call('dovizDonusum.islemKaydet', paidAhead);
  // A sale of another kind in the same file. The expected title speaks of 2 documents, which are
  // the two recorded later for the advance sale alone, so this one must add nothing.
  await owner.call('dovizDonusum.islemKaydet', { ...paidAhead, kind: 'ihracat', saleDate: '2026-01-05' });

  // Scans before each reading, so that the card reflects what the test has changed since the last
  // one.
  const card = async () => {
    await core.yonetim.alerts.scan();
    const { tesvik } = await owner.call('genelbakis.ozet', { companyId });
    return tesvik;
  };
  // The items stand by due date: 1 June, 20 June, 10 July. `toMatchObject` compares arrays by
  // length too, so a fourth item would fail the test.
  expect(await card()).toMatchObject({
    counts: [{ label: 'Ar-Ge / tasarım merkezi', count: 1 }, { label: 'Döviz dönüşüm dosyası' }],
    items: [
      { title: 'Gebze: faaliyet raporunun son günü geçti (01.06.2026)', klass: 'kritik' },
      {
        title: 'Mart: döviz satışlarının 2 belgesinin son günü yaklaşıyor',
        dueDate: '2026-06-20',
        link: { path: '/uyum/doviz-donusum' },
      },
      {
        title: 'Gebze: merkez belgesinin yenileme günü yaklaşıyor (10.07.2026)',
        link: { path: '/tesvik/destek/arge-merkezi' },
      },
    ],
  });

  // Both documents are needed; with one of them missing the file would still have an open
  // deadline.
  for (const belge of ['pozisyon_formu', 'gumruk_beyannamesi'])
    await owner.call('dovizDonusum.belgeKaydet', {
      companyId,
      transactionId,
      belge,
      state: 'kayitli',
      reference: 'B-1',
    });
  // Archiving settles the report and the renewal together, since the scan reads active centres
  // only.
  await owner.call('argeInd.durumDegistir', {
    companyId,
    target: 'merkez',
    id: center.id,
    version: center.version,
    status: 'arsiv',
    reason: REASON,
  });
  expect(await card()).toMatchObject({ total: 0, items: [] });
});

test('a saved assessment without an answer is a finding until it has one or is archived', async () => {
  const core = await testCore({ now: '2026-06-10T09:00:00.000Z' });
  const owner = await core.signedIn('sahip');
  const { id: companyId } = await owner.call('companies.create', { code: 'ADA', name: 'Ada' });
  const plan = await owner.call('tesvikYasam.assessmentSave', { companyId, title: 'Yeni fabrika' });
  // Reads the first findings of the summary without running a scan, unlike the card in the test
  // above.
  const open = async () => (await owner.call('genelbakis.ozet', { companyId })).bugunDikkat.ilk;
  expect(await open()).toMatchObject([{ title: 'Yeni fabrika: teşvik uygunluğu belirsiz' }]);
  const { id, version } = plan;
  await owner.call('tesvikYasam.assessmentStatus', {
    companyId,
    id,
    version,
    status: 'arsiv',
    reason: REASON,
  });
  // The version from the first save is still valid for archiving, as nothing has changed the
  // assessment in between.
  expect(await open()).toEqual([]);
});

test('the home screen counts a completed investment, whose contribution is still used, and nothing closed or archived', async () => {
  const core = await testCore({ now: '2026-06-10T09:00:00.000Z' });
  const owner = await core.signedIn('sahip');
  const { id: companyId } = await owner.call('companies.create', { code: 'ADA', name: 'Ada' });
  const { id, version } = await owner.call('tesvik.certificateAdd', {
    companyId,
    certificateNo: '512',
    investmentMinor: 10_000_000_00,
    contributionRate: '0.3',
    discountRate: '0.6',
  });
  // A completed certificate is the one record here that must still be counted.
  const completed = { companyId, id, version, status: 'tamamlandi', reason: REASON } as const;
  await owner.call('tesvik.certificateStatus', completed);
  await owner.call('kos.dosyaKaydet', { companyId, title: 'Pres', subprogram: 'kobigel', stage: 'kapanis' });
  // The project is written straight to the database; its id and version then serve the call that
  // archives it.
  const { project } = researchProject(core.database.db, companyId);
  await owner.call('tkd.dosyaKaydet', { companyId, projectId: project.id });
  await owner.call('destek.durumDegistir', {
    companyId,
    target: 'proje',
    id: project.id,
    version: project.version,
    status: 'arsiv',
    reason: REASON,
  });
  await owner.call('istisna.gumrukDosyaKaydet', {
    companyId,
    code: 'G1',
    title: 'Ölçüm cihazları',
    pathway: '5746_3_8',
    fileStatus: 'iptal',
  });
  // Two duties that differ in year and amount, 1.000,00 for 2025 and 50.000.000,00 for 2022.
  // Neither may show up among the counts.
  const duty = { companyId, regime: 'tgb_4691', label: 'Teknokent 2025', incomeYear: 2025 } as const;
  await owner.call('giris.yukumlulukKaydet', { ...duty, fundYear: 2026, sourceAmountMinor: 1_000_00 });
  const missed = { ...duty, label: 'Teknokent 2022', incomeYear: 2022, fundYear: 2023 };
  await owner.call('giris.yukumlulukKaydet', { ...missed, sourceAmountMinor: 50_000_000_00 });
  const sold = await owner.call('tesvik.certificateAdd', {
    companyId,
    certificateNo: '513',
    investmentMinor: 10_000_000_00,
    contributionRate: '0.3',
    discountRate: '0.6',
  });
  // The second certificate was transferred on 1 June, before the clock's day, so it no longer
  // counts.
  await owner.call('indirimliKv.belgeEkiKaydet', {
    companyId,
    certificateId: sold.id,
    transferDate: '2026-06-01',
  });
  const { tesvik } = await owner.call('genelbakis.ozet', { companyId });
  // One row with count 1 stands for certificate 512. Any further row, such as one for the closed
  // file or the archived project, would make the array longer and fail.
  expect(tesvik.counts).toMatchObject([{ label: 'Teşvik belgesi', count: 1 }]);
});
