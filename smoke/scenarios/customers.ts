/*
 * Follows what customers owe through three kinds of record: reconciliation letters, notes and
 * promises to pay. Each scenario makes its own company, stores the records through scene calls,
 * checks the sums that the service returns and only then looks for one record on the screen. The
 * company is made with functions that list and archive its records. Expected sums are worked out
 * from the amounts entered here, in hundredths where a name ends in Minor.
 */
import { localDateIso } from '#shared/dates/iso-date.ts';
import { pickText } from '../actions/uploads.ts';
import { newPeriod, ownCompany, select } from '../scene/company.ts';
import type { Scene } from '../scene/scene.ts';
import { User } from '../user.ts';

/**
 * Semicolons part the fields because the comma is the decimal sign. The opening entry has no
 * document number, and the second customer ends in credit, so both signs of a balance occur.
 */
const LEDGER = [
  'Tarih;Evrak No;Hesap Kodu;Cari Kodu;Cari Unvanı;Borç;Alacak',
  '01.01.2025;;120.01;C1;Çelik Yapı;1.000,00;',
  '10.09.2025;F-1;120.01;C1;Çelik Yapı;2.500,50;',
  '25.12.2025;T-1;120.01;C1;Çelik Yapı;;1.400,00',
  '05.03.2025;T-2;120.01;C2;Demir Gıda;;900,00',
  '01.06.2025;F-3;120.01;C2;Demir Gıda;600,00;',
  '31.12.2025;F-4;120.01;C2;Demir Gıda;50,25;',
  // After the day of the letters.
  '02.01.2026;F-5;120.01;C1;Çelik Yapı;9.000,00;',
].join('\r\n');

/** The letters hold the balances that the customers' ledger had on their day. */
export async function mutabakatMektuplari(scene: Scene): Promise<void> {
  const companyId = await ownCompany(scene, { name: 'Mektup Yazan A.Ş.' }, (id) => [
    {
      // This call wraps its rows in an object, so they are taken out here to give a plain list.
      list: async () => (await scene.call('cariMutabakat.liste', { companyId: id })).items,
      archive: (change) => scene.call('cariMutabakat.arsivle', { ...change, status: 'arsiv' }),
    },
  ]);
  const periodId = await newPeriod(scene, companyId, 2025);
  // The upload call names no file, so the text has to be put in place before it.
  pickText(scene, 'muavin.csv', LEDGER);
  const upload = await scene.call('musteri.ledgerUpload', { companyId, kind: 'muavin' });
  // Besides stopping on headings that weren't recognised, this narrows the type: the import below
  // spreads the suggestion and needs the file's id.
  if (upload.status !== 'ok' || !upload.suggestion) throw new Error('Muavinin başlıkları tanınmadı.');
  await scene.call('musteri.ledgerImport', {
    companyId,
    kind: 'muavin',
    fileId: upload.fileId,
    currency: 'TRY',
    ...upload.suggestion,
  });
  // The keys are the customer codes of the ledger, and the expected balances follow their order.
  // Without the limit of the date the first balance would be 11.100,50 instead of 2.100,50.
  const { olusan } = await scene.call('cariMutabakat.uret', {
    companyId,
    periodId,
    yon: 'musteri',
    tarih: '2025-12-31',
    anahtarlar: ['C1', 'C2'],
  });
  // 1.000 + 2.500,50 − 1.400 and 600 + 50,25 − 900.
  scene.check(
    'bakiyeler',
    olusan.map(({ bakiyeMinor }) => bakiyeMinor),
    [2_100_50, -249_75],
  );
  await select(scene, companyId, periodId);
  const user = new User(scene.stage.window);
  await user.opens('/musteri/cari-mutabakat');
  await scene.shows('mektup', user.sees('MM-2025-0001', 'main'));
  await scene.shows('mektubun bakiyesi', user.sees('2.100,50', 'main'));
}

/** Notes that are still open count by their direction. */
export async function senetler(scene: Scene): Promise<void> {
  const today = localDateIso(new Date());
  const companyId = await ownCompany(scene, { name: 'Senetli A.Ş.' }, (id) => [
    {
      list: () => scene.call('senet.list', { companyId: id }),
      archive: (change) =>
        scene.call('senet.setStatus', { ...change, companyId: id, status: 'arsiv', statusDate: today }),
    },
  ]);
  await newPeriod(scene, companyId, 2025);
  // Shared by the four notes. They fall due at the end of June, after the day for which the
  // summary is asked.
  const note = { companyId, issueDate: '2025-01-15', dueDate: '2025-06-30', currency: 'TRY' };
  await scene.call('senet.create', {
    ...note,
    direction: 'alacak',
    noteNo: 'S-1',
    counterparty: 'Işık Gıda',
    amountMinor: 1_250_25,
  });
  await scene.call('senet.create', {
    ...note,
    direction: 'alacak',
    noteNo: 'S-2',
    counterparty: 'Çelik Yapı',
    amountMinor: 3_100_50,
  });
  await scene.call('senet.create', {
    ...note,
    direction: 'borc',
    noteNo: 'V-1',
    counterparty: 'Güneş Toptan',
    amountMinor: 900_10,
  });
  const paid = await scene.call('senet.create', {
    ...note,
    direction: 'alacak',
    noteNo: 'S-3',
    counterparty: 'Demir Gıda',
    amountMinor: 7_000_00,
  });
  // The change carries the id and version that create returned. It is dated 20 February, before
  // the day of the summary, so this note must no longer count as open.
  await scene.call('senet.setStatus', {
    companyId,
    id: paid.id,
    version: paid.version,
    status: 'tahsil_edildi',
    statusDate: '2025-02-20',
    reason: 'Smoke testi: vadesinden önce ödendi.',
  });
  const { yonler } = await scene.call('senet.ozet', { companyId, asOf: '2025-03-31' });
  // Receivables come first: 1.250,25 + 3.100,50 = 4.350,75, without the paid 7.000. The debt
  // stands by itself in the second list and isn't set off against them.
  scene.check(
    'açık toplamlar',
    yonler.map(({ acikToplamlar }) => acikToplamlar.map(({ figure }) => figure.value)),
    [['4350.75'], ['900.1']],
  );
  await select(scene, companyId);
  const user = new User(scene.stage.window);
  await user.opens('/musteri/senetler');
  await scene.shows('senet', user.sees('Çelik Yapı', 'main'));
  await scene.shows('senedin tutarı', user.sees('3.100,50', 'main'));
}

/** What customers have promised stands in the collection plan until it is paid. */
export async function tahsilatSozleri(scene: Scene): Promise<void> {
  const companyId = await ownCompany(scene, { name: 'Söz Alan A.Ş.' }, (id) => [
    {
      list: async () => (await scene.call('tahsilatSozu.liste', { companyId: id })).items,
      archive: (change) => scene.call('tahsilatSozu.arsivle', { ...change, status: 'arsiv' }),
    },
  ]);
  await newPeriod(scene, companyId, 2025);
  const tarih = localDateIso(new Date());
  // Returns the stored promise, whose id and version are needed to record a payment on it.
  const promise = (unvan: string, tutarMinor: number) =>
    scene.call('tahsilatSozu.ekle', { companyId, unvan, tarih, tutarMinor });
  await promise('Işık Gıda', 4_200_30);
  const paid = await promise('Çelik Yapı', 1_000_00);
  const partly = await scene.call('tahsilatSozu.durumIsle', {
    id: paid.id,
    version: paid.version,
    islem: 'tahsil_edildi',
    tarih,
    tutarMinor: 350_25,
  });
  // 1.000 − 350,25.
  scene.check('kısmi tahsilattan kalan', partly.kalanMinor, 649_75);
  const { ozet, planToplamlari } = await scene.call('tahsilatSozu.liste', { companyId });
  scene.check('açık sözler', ozet.acik, 1);
  // The part payment takes its promise out of the open ones, and the 649,75 left over isn't
  // planned either; with it the sum would be 4.850,05.
  scene.check('plana giren', planToplamlari, [{ para: 'TRY', tutarMinor: 4_200_30 }]);
  await select(scene, companyId);
  const user = new User(scene.stage.window);
  await user.opens('/musteri/tahsilat-plani');
  await scene.shows('söz', user.sees('Işık Gıda', 'main'));
  await scene.shows('sözün tutarı', user.sees('4.200,30', 'main'));
}
