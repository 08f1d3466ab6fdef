/*
 * Plays the life of an import run through the operations a user calls: reserve, record, release
 * and cancel. Users with different rights share one test core, so the tests can show what a
 * reservation blocks for others and what each user may undo. Runs are told apart by file and row
 * identities, which the input builder makes from short letters. The steps inside a test build on
 * each other, as most need the state that the step before left behind.
 */
import { expect, test } from 'vitest';
import type { OperationInput } from '#shared/contracts/registry.ts';
import { testBooks } from '../../testing/test-books.ts';
import { testCore } from '../../testing/test-core.ts';

async function scene() {
  const core = await testCore();
  const companyId = testBooks(core.database).company('ADA').id;
  // The letter stands for the file: repeated 64 times it has the length of a SHA-256 in hex, so
  // equal letters mean the same file and different letters different ones.
  const input = (file: string, ...identities: string[]): OperationInput<'veriAkisi.islemAyir'> => {
    const counts = { rowCount: identities.length, errorCount: 0, duplicateCount: 0 };
    const totals = { totalMinor: null, totalStatus: 'girilmedi', declaredTotalMinor: null } as const;
    const labels = { fileName: 'a.csv', currency: 'TRY' };
    // Row numbers start at 2, as below a heading in row 1. In `input('b', 'B1', 'A2')` the
    // identity `A2` therefore sits in row 3, which the message about a repeated row is tested for.
    return {
      companyId,
      kind: 'cek',
      periodKey: null,
      fileSha256: file.repeat(64),
      mapping: { no: 0 },
      ...counts,
      ...totals,
      ...labels,
      acceptedCount: identities.length,
      identities: identities.map((identity, index) => ({ identity, rowNo: index + 2 })),
      summary: {
        kind: 'cek',
        companyLabel: 'Ada',
        periodLabel: '2026',
        ...labels,
        sentences: [],
        totalRows: 1,
        acceptedRows: 1,
        errorRows: 0,
        duplicateInFileRows: 0,
        duplicateHistoryRows: 0,
        blankRows: 0,
        totalStatus: 'girilmedi',
        totalMinor: null,
        differenceAcceptedReason: null,
      },
    };
  };
  return { core, companyId, input, owner: await core.signedIn('sahip') };
}

test('a file and its rows are taken before they are written, and stay so until the run is cancelled', async () => {
  const { companyId, input, owner, core } = await scene();
  const reserved = await owner.call('veriAkisi.islemAyir', input('a', 'A1', 'A2'));
  expect(reserved.status).toBe('ayrildi');
  const other = await core.signedIn('yonetici', { allCompanies: true });
  // The file alone is enough for the refusal, as `B1` was never taken. Recording fails likewise,
  // because the reservation belongs to the owner.
  await expect(other.call('veriAkisi.islemAyir', input('a', 'B1'))).rejects.toThrow('aktarımı sürüyor');
  await expect(other.call('veriAkisi.islemKaydet', input('a', 'A1'))).rejects.toThrow('aktarımı sürüyor');
  // Here the file is new but `A2` is held by the first one, so the refusal names its row.
  await expect(other.call('veriAkisi.islemAyir', input('b', 'B1', 'A2'))).rejects.toThrow('3. satırı');

  // Recording carries on the reservation under the same id instead of opening a second run.
  const { id, version, status } = await owner.call('veriAkisi.islemKaydet', input('a', 'A1', 'A2'));
  expect([id, status]).toEqual([reserved.id, 'uygulandi']);
  // Releasing is meant for unfinished runs; an applied one must be cancelled.
  await expect(owner.call('veriAkisi.islemBirak', { id })).rejects.toMatchObject({ code: 'DOGRULAMA' });
  // This second company exists so that a title in the file can point to it. The title is later
  // given in capitals and without the legal form, and must still be recognised.
  await owner.call('companies.create', { code: 'CIN', name: 'Çınar Mobilya Ltd. Şti.' });
  const check = (file: string, ...titles: string[]) => {
    const { kind, fileSha256 } = input(file);
    const identities = ['A2', 'C1'];
    return owner.call('veriAkisi.gecmisDenetle', { companyId, kind, fileSha256, identities, titles });
  };
  expect(await check('a', 'ÇINAR MOBİLYA', 'Personel listesi')).toEqual({
    fileMessage: expect.stringContaining('aktarılmış'),
    otherCompany: expect.stringContaining('bu Çınar Mobilya Ltd. Şti. şirketi'),
    knownIdentities: ['A2'],
  });

  await owner.call('veriAkisi.islemIptal', { id, version, reason: 'Yanlış dosya' });
  // Cancelling frees both the file and its rows, yet the run itself stays in the list.
  expect(await check('a')).toEqual({ fileMessage: null, otherCompany: null, knownIdentities: [] });
  expect(await owner.call('veriAkisi.islemler', { companyId })).toMatchObject([{ id, status: 'iptal' }]);
});

test('a run whose rows could not be written leaves the file free', async () => {
  const { input, owner } = await scene();
  const { id } = await owner.call('veriAkisi.islemAyir', input('a', 'A1'));
  await owner.call('veriAkisi.islemBirak', { id });
  // Nothing is reserved any more, so this call has to reserve and record in one go.
  expect(await owner.call('veriAkisi.islemKaydet', input('a', 'A1'))).toMatchObject({ status: 'uygulandi' });
});

test('whoever may import gives up his own run that broke off; other runs take the right to archive', async () => {
  const { input, owner, core } = await scene();
  // The clerk may import but lacks the `delete` permission, the one that the refusals below must
  // name.
  const clerk = await core.signedIn('finans', { allCompanies: true, permissions: ['read', 'import'] });
  const reason = 'Yarım kaldı';
  const others = await owner.call('veriAkisi.islemAyir', input('b', 'B1'));
  const mayArchive = { details: { permission: 'delete' } };
  const cancel = ({ id, version }: typeof others) =>
    clerk.call('veriAkisi.islemIptal', { id, version, reason });
  await expect(cancel(others)).rejects.toMatchObject(mayArchive);
  // Cancelling this run also frees file `a`, which the next step records again.
  expect(await cancel(await clerk.call('veriAkisi.islemAyir', input('a', 'A1')))).toMatchObject({
    status: 'iptal',
  });
  // It is the clerk's own run, but once applied it is no longer a broken one.
  await expect(cancel(await clerk.call('veriAkisi.islemKaydet', input('a', 'A1')))).rejects.toMatchObject(
    mayArchive,
  );
});
