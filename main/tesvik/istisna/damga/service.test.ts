/*
 * Runs the stamp duty operations through a seeded test core with a fixed clock, from the first
 * save to the printed report. The steps share one company, project and record, so their order
 * matters: each expectation builds on the state left by the steps before it.
 */
import { expect, test } from 'vitest';
import type { OperationInput } from '#shared/contracts/registry.ts';
import { ISTISNA_REPORT_CODE } from '#shared/tesvik/istisna/catalogue.ts';
import { saveWithHistory, systemContext } from '../../../db/history/save.ts';
import { destekProjects } from '../../../db/schema/index.ts';
import { testCore } from '../../../testing/test-core.ts';
import { reportText } from '../../../testing/test-reports.ts';

type Saved = OperationInput<'istisna.damgaKaydet'>;

test('an evaluation is corrected in place and keeps its project after that was archived', async () => {
  const now = '2026-06-01T09:00:00.000Z';
  const core = await testCore({ now, seeded: true });
  const owner = await core.signedIn('sahip');
  const { id: companyId } = await owner.call('companies.create', { code: 'ADA', name: 'Ada' });
  const repo = systemContext(core.database.db, now);
  const project = saveWithHistory(destekProjects, { companyId, code: 'P1', title: 'Oyun' }, repo);
  // By default a paper of 250,000.00 in minor units. `input` overrides what is evaluated, `rest`
  // the record around it; passing a saved record as `rest` makes the call a correction.
  const save = (input: Partial<Saved['input']>, rest: Partial<Saved> = {}) =>
    owner.call('istisna.damgaKaydet', {
      companyId,
      title: 'Yazılım sözleşmesi',
      input: {
        docKind: 'arge_tasarim_sozlesmesi',
        date: '2026-05-10',
        basis: '5746_3_4',
        amountMinor: 250_000_00,
        ...input,
      },
      projectId: project.id,
      ...rest,
    });
  const list = () => owner.call('istisna.damgaKayitlari', { companyId });

  const saved = await save({});
  // Without confirmed evidence the tax is due in full: 2,370 is 0.948 percent of 250,000.
  expect(await list()).toMatchObject({
    items: [{ projectLabel: 'P1 · Oyun', partyDomestic: true, snapshot: { taxPayable: { value: '2370' } } }],
    attention: ['Yazılım sözleşmesi: istisna dayanağı ya da kanıtı doğrulanmadı; vergi tam hesaplandı.'],
    next: [expect.stringContaining('kanıtını'), expect.stringContaining('harç tutarı girilmedi')],
  });

  const law = { code: 'DAMGA_MUKAVELE', validFrom: '2026-05-01', reason: 'Yeni oran' };
  // At 0.008 the same paper would owe 250,000 × 0.008 = 2,000, while the saved 2,370 stays as it
  // was.
  const corrected = await owner.call('uyum.parametreDuzenle', { ...law, value: '0,008' });
  expect((await list()).attention).toContainEqual(
    expect.stringContaining('2.370,00 ₺ idi, bugün 2.000,00 ₺'),
  );
  // Taken back so that the correction below is evaluated under the earlier rate.
  await owner.call('uyum.parametreDuzenlemeGeriAl', { ...corrected, reason: 'Yanlış' });

  saveWithHistory(destekProjects, { id: project.id, version: 1, status: 'arsiv' }, repo);
  // A new record may not take the archived project, but the correction after it may keep the one
  // it has.
  await expect(save({})).rejects.toMatchObject({ details: { issues: [{ path: 'projectId' }] } });
  const confirmed = { answers: { kapsam: 'evet', ilgi: 'evet' }, evidence: 'evet', feeMinor: 4_000 } as const;
  await save(confirmed, saved);
  expect(await list()).toMatchObject({
    items: [{ version: 2, basisVerdict: 'dogrulandi', snapshot: { taxPayable: { value: '0' } } }],
    attention: [],
    next: [],
  });
  const text = await reportText(owner, ISTISNA_REPORT_CODE, { sirket: companyId });
  for (const part of ['Yazılım sözleşmesi', '2.370,00', 'İstisna uygulandı']) expect(text).toContain(part);
});
