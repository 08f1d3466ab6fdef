/*
 * Follows previews of a firm card from keeping them to using them up: several are stored under
 * different ids, each unusable for a different reason except one, and the same update is tried
 * with them. The clock stands still at NOW, so the expiry times decide by a single millisecond.
 * The refused attempts come first and must write nothing, since the good one still expects version
 * 1.
 */
import { expect, test } from 'vitest';
import { evaluateFirmInfo } from '#shared/sirket/companies/firm-info.ts';
import { listAuditEntries } from '../../db/stores/audit-log.ts';
import { testCore } from '../../testing/test-core.ts';
import { keepFirmInfoPreview } from './firm-info-previews.ts';

const NOW = '2026-01-15T09:00:00.000Z';
const EXPIRED = 'Kaynaktan okunan firma bilgisinin süresi doldu. Bilgileri kaynaktan yeniden okuyun.';

test('the chosen fields of a firm card are written once, by the user who read it and in time', async () => {
  const core = await testCore();
  core.setNow(NOW);
  const owner = await core.signedIn('sahip');
  const company = await owner.call('companies.create', { code: 'ADA', name: 'Ada', city: 'İzmir' });
  const card = {
    name: { column: 'Unvan', value: 'Ada Gıda A.Ş.' },
    city: { column: 'Il', value: 'İzmir' },
    phone: { column: 'Tel', value: '0232 000 00 00' },
  };
  // The city is the same on both sides, so it offers nothing to apply, while name and phone differ
  // from the company's card.
  const { fields } = evaluateFirmInfo(company, card);
  const nowMs = Date.parse(NOW);
  const preview = {
    userId: owner.user.id,
    companyId: company.id,
    sourceId: 'kaynak-1',
    origin: 'zirvegenel.dbo.FirmalarListesi',
    fields,
    reasonText: 'Firma kartından güncellendi',
    expiresAtMs: nowMs + 1,
  };
  keepFirmInfoPreview(core.router, 'gecerli', preview, nowMs);
  // Expires exactly at NOW and is already unusable: the expiry moment itself no longer counts as
  // in time.
  keepFirmInfoPreview(core.router, 'eski', { ...preview, expiresAtMs: nowMs }, nowMs);
  keepFirmInfoPreview(core.router, 'baskasinin', { ...preview, userId: 'baskasi' }, nowMs - 1);
  keepFirmInfoPreview(core.router, 'baska-sirketin', { ...preview, companyId: 'baska' }, nowMs - 1);

  // Judged against a company still called 'Ada Ltd.', so this preview shows a former name that the
  // card, with 'Ada', doesn't have.
  const { fields: former } = evaluateFirmInfo({ ...company, name: 'Ada Ltd.' }, card);
  keepFirmInfoPreview(core.router, 'degisen', { ...preview, fields: former }, nowMs);

  const update = (previewId: string, fields: ('name' | 'city')[]) =>
    owner.call('companies.kaynaktanGuncelle', { id: company.id, version: 1, previewId, fields });
  // Unknown, expired, read by another user or meant for another company: all four get the same
  // message, so the answer doesn't reveal which it was.
  for (const unusable of ['yok', 'eski', 'baskasinin', 'baska-sirketin'])
    await expect(update(unusable, ['name'])).rejects.toMatchObject({ code: 'DOGRULAMA', message: EXPIRED });
  // The name alone would pass, but one unusable field refuses the whole call.
  await expect(update('gecerli', ['name', 'city'])).rejects.toMatchObject({
    message: 'İl alanı için kaynakta uygulanabilir (farklı ve geçerli) bir değer yok.',
    details: { issues: [{ path: 'fields.city', message: 'Kaynakta uygulanabilir değer yok.' }] },
  });

  await expect(update('degisen', ['name'])).rejects.toThrow('şirket kartında değişti');

  // The name sent twice is applied once, and the phone stays null because nobody chose it, though
  // the source offers one.
  expect(await update('gecerli', ['name', 'name'])).toMatchObject({
    name: 'Ada Gıda A.Ş.',
    phone: null,
    version: 2,
  });
  const { rows } = listAuditEntries(core.database.db, { action: 'companies.kaynaktanGuncelle' });
  const written = rows.find(({ afterJson }) => afterJson);
  expect(JSON.parse(written?.beforeJson ?? '')).toEqual({ name: 'Ada' });
  expect(JSON.parse(written?.afterJson ?? '')).toEqual({
    name: 'Ada Gıda A.Ş.',
    kaynak: preview.origin,
    kaynakBaglantisi: 'kaynak-1',
  });
  // The preview went with the successful write. Version 1 is out of date as well, but the preview
  // is looked up before the save, so its message comes first.
  await expect(update('gecerli', ['name'])).rejects.toThrow(EXPIRED);
});
