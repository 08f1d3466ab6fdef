/*
 * Calls `rapor.preview` on a test core to check what different users get to see. The first test
 * covers the reach of the companies report, the second a document offered by another operation,
 * whose input, company and module checks must hold in the preview too.
 */
import { expect, test } from 'vitest';
import { z } from 'zod';
import { defineProcedure } from '#shared/contracts/define.ts';
import { reportOutputSchema } from '#shared/contracts/rapor/rapor.ts';
import { testCore } from '../../testing/test-core.ts';
import { offerOwnDocument } from './own-documents.ts';

test('the list of companies tells a user of his own only, and of archived periods never', async () => {
  const core = await testCore();
  const owner = await core.signedIn('sahip');
  const ada = await owner.call('companies.create', { code: 'ADA', name: 'Ada Gıda' });
  await owner.call('companies.create', { code: 'BORA', name: 'Bora Yapı' });
  await owner.call('periods.create', { companyId: ada.id, year: 2024, interimMonths: 12 });
  const old = await owner.call('periods.create', { companyId: ada.id, year: 2019, interimMonths: 12 });
  // The status is written straight to the database, so the test needs no operation that archives a
  // period.
  core.database.sqlite.prepare("UPDATE fiscal_periods SET status = 'arsiv' WHERE id = ?").run(old.id);
  // Archived companies are asked for on purpose: the option must not bring archived periods along.
  const request = { tur: 'rapor', code: 'sirketler-ve-donemler', params: { arsivdekiler: true } } as const;

  const clerk = await core.signedIn('finans', { allCompanies: false, companyIds: [ada.id] });
  const {
    html: [html = ''],
  } = await clerk.call('rapor.preview', request);
  // The end dates stand for the periods: 2024 shows, archived 2019 doesn't, and Bora lies outside
  // the clerk's companies.
  const shown = ['Ada Gıda', '31.12.2024', 'Bora Yapı', '31.12.2019'].map((text) => html.includes(text));
  expect(shown).toEqual([true, true, false, false]);
});

test('a document of another operation is previewed under that operation’s checks', async () => {
  const core = await testCore();
  const owner = await core.signedIn('sahip');
  const { id: companyId } = await owner.call('companies.create', { code: 'ADA', name: 'Ada' });
  const contract = defineProcedure({
    name: 'teblig49.rapor',
    description: '',
    input: z.object({ companyId: z.string(), format: z.string(), openAfter: z.boolean() }),
    output: reportOutputSchema,
    permission: 'export',
  });
  // The title echoes the format. The request names only a company, so the title 'pdf' proves that
  // the preview filled in the format before building.
  const build = ({ format }: { format: string }) => ({
    code: 'belge',
    title: format,
    scope: [],
    sections: [],
  });
  const request = { tur: 'ozel', kaynak: 'teblig49', girdi: { companyId } } as const;

  offerOwnDocument('teblig49', contract, build);
  expect(await owner.call('rapor.preview', request)).toMatchObject({ title: 'pdf' });
  // Without a company the input fails the contract's schema, and the call is rejected before
  // `build` runs.
  await expect(owner.call('rapor.preview', { ...request, girdi: {} })).rejects.toMatchObject({
    code: 'DOGRULAMA',
  });
  // This user has the module 'rapor' but no company, so the company check is what stops him.
  const stranger = await core.signedIn('finans', { allCompanies: false, modules: ['rapor'] });
  await expect(stranger.call('rapor.preview', request)).rejects.toThrow('Bu şirketin kayıtlarına');
  // Offering the same key again replaces the earlier entry. The contract now belongs to a module
  // this user lacks, so the refusal changes from company to module.
  offerOwnDocument('teblig49', { ...contract, module: 'yonetim' }, build);
  await expect(stranger.call('rapor.preview', request)).rejects.toThrow(
    'modülü kullanıcınız için açık değil',
  );
});
