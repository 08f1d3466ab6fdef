/*
 * Runs a synthetic backup of the former program through choosing, opening, preview and import,
 * then imports it again to show that nothing is doubled. One file token and one set of options
 * serve the preview and both imports, so their totals can be compared directly. The stored records
 * are checked between the two imports, while they stem from the first alone. At the end the report
 * of the first import is printed as a PDF.
 */
import { existsSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { pickFixture } from '../actions/uploads.ts';
import { buildLegacyFixture } from '../fixtures/legacy-backup.ts';
import type { Scene } from '../scene/scene.ts';

/** The former program's records come over once, whole, and what can't come is named. */
export async function smokeAktarimStep(scene: Scene): Promise<void> {
  const { companyId, core, dataDir } = scene.stage;
  pickFixture(scene, 'OV-deneme-yedek.json', JSON.stringify(buildLegacyFixture().snapshot));
  const picked = await scene.call('aktarim.sec', {});
  if (picked.status !== 'ok') throw new Error('aktarim.sec: dosya seçilemedi.');
  const { fileToken } = picked;
  const opened = await scene.call('aktarim.ac', { fileToken });
  if (opened.status !== 'ok') throw new Error('aktarim.ac: yedek açılamadı.');
  // The later totals build on this number: created, updated, existing and failed rows must add up
  // to 27 each time.
  scene.check('yedeğin satırları', opened.summary.totalRows, 27);

  // One company of the backup goes into the company of the stage, the other is created under the
  // code SMK2. That code is what later shows whether the preview wrote anything.
  const options = {
    conflict: 'atla',
    companies: {
      'Firma 1': { mode: 'mevcut', companyId },
      'Firma 2': { mode: 'yeni', code: 'SMK2', name: 'Smoke Aktarım Ltd.' },
    },
  } as const;
  const companyCodes = async () => (await scene.call('companies.list', {})).map(({ code }) => code);
  // The preview must run before the first import, or SMK2 would exist already and the check below
  // would prove nothing.
  const preview = await scene.call('aktarim.onizle', { fileToken, options });
  scene.check('önizleme kayıt bırakmaz', (await companyCodes()).includes('SMK2'), false);

  const apply = async (reason: string) =>
    (await scene.call('aktarim.uygula', { fileToken, options, reason, confirm: 'AKTAR' })).report;
  const report = await apply('Smoke testi: sentetik eski veri aktarımı');
  // Left are the customer of a company that wasn't chosen and the document.
  scene.check('aktarılanlar', report.totals, { read: 27, created: 25, updated: 0, existing: 0, failed: 2 });
  // The whole totals are compared, so the preview must also have foreseen the two rows that fail.
  scene.check('önizleme doğru söyledi', preview.totals, report.totals);
  scene.check(
    'alınamayanlar',
    report.lines.map(({ label }) => label),
    ['Müşteri kartı', 'Belge'],
  );
  // Without a safety copy the name becomes '?', so the check fails on a file that isn't there
  // instead of join throwing on null.
  scene.check('güvenlik kopyası', existsSync(join(core.yonetim.backups.backupDir, report.safetyCopy ?? '?')));
  await checkRecords(scene, companyId);

  const again = await apply('Smoke testi: ikinci aktarım (mükerrer olmamalı)');
  // The 25 rows created before now count as existing and the same two fail again: 0 + 0 + 25 + 2 =
  // 27.
  scene.check('ikinci aktarım', again.totals, { read: 27, created: 0, updated: 0, existing: 25, failed: 2 });

  const printed = await scene.call('rapor.generate', {
    code: 'yonetim.aktarim-raporu',
    format: 'pdf',
    params: { aktarim: report.id },
  });
  const file = printed.status === 'ok' ? join(dataDir, 'smoke-cikti', printed.report.fileName) : '';
  // A PDF begins with "%PDF-", so five bytes are enough to tell it from some other output. The
  // file is read only if it exists.
  scene.check('rapor dosyası', existsSync(file) && readFileSync(file).toString('latin1', 0, 5), '%PDF-');
}

/**
 * Follows a few records by what they hold, since the totals alone would not show a wrong amount or
 * a lost note. The product found by its type leads to the instalments and the history, the
 * customer to the note and the limits.
 */
async function checkRecords(scene: Scene, companyId: string): Promise<void> {
  const products = await scene.call('products.list', { companyId });
  const productId = products.find(({ productType }) => productType === 'Taksitli ticari kredi')?.id ?? '';
  const { installments } = await scene.call('installments.list', { companyId, productId });
  const [request] = await scene.call('paymentApprovals.list', { companyId });
  scene.check(
    'ödeme talebi',
    [request?.status, request?.description],
    ['gerceklesti', 'DBS ödemesi · Eski programda hazırlayan: MUHASEBE'],
  );
  const [food] = await scene.call('musteri.customerList', { companyId });
  const customerId = food?.id ?? '';
  const { note } = await scene.call('musteri.customerGet', { id: customerId });
  scene.check('müşterinin açık riski', note?.includes('Açık risk (firma1): 250.000,00 ₺'));
  const limits = await scene.call('musteri.limitList', { customerId });
  // Sorting makes the check independent of the order of the list. The comparison goes through
  // Number because a plain sort would compare the amounts as text.
  const amounts = limits.map(({ limitMinor }) => limitMinor).sort((a, b) => Number(a) - Number(b));
  scene.check('müşterinin limitleri', amounts, [10_000_00, 200_000_00, 300_000_00]);
  // 50.000,105 lira are 50.000,11; the voided receipt pays nothing.
  const paid = installments.map(({ paidMinor }) => paidMinor);
  // Here the order counts: the amounts are expected instalment by instalment, in kuruş, with the
  // third one unpaid.
  scene.check('ödenen taksitler', paid, [105_000_00, 50_000_11, 0]);
  const history = await scene.call('bankHistory.list', { table: 'products', recordId: productId });
  // The history is expected from the newest version to the oldest, and with a gap: version 3 must
  // not appear in it.
  scene.check(
    'kredinin sürümleri',
    history.map(({ version }) => version),
    [5, 4, 2, 1],
  );
}
