/*
 * Runs the customs operations end to end against a test core, as a signed-in owner would call
 * them. Each test starts from the same file, whose document approves ten pieces of one item, and
 * then declares imports, records events or changes states. Most checks are on the field that a
 * refusal names, or on what the evaluation says afterwards. Versions matter: each successful
 * change raises the version of a record by one, so the steps of a test depend on their order.
 */
import { expect, test } from 'vitest';
import type { OperationInput } from '#shared/contracts/registry.ts';
import { ISTISNA_REPORT_CODE, type IstisnaTarget } from '#shared/tesvik/istisna/catalogue.ts';
import { systemContext } from '../../../db/history/save.ts';
import { testCore } from '../../../testing/test-core.ts';
import { reportText } from '../../../testing/test-reports.ts';
import { scanGumrukAlerts } from './alerts.ts';

type FileInput = OperationInput<'istisna.gumrukDosyaKaydet'>;

/**
 * The window from 2026-03-01 to 2026-12-31 is what the date checks and the alert days below are
 * counted from.
 */
const DOCUMENT = {
  docTypeCode: 'arge_muafiyet_yazisi',
  docNo: '77',
  docDate: '2026-03-01',
  docValidUntil: '2026-12-31',
  docVerified: true,
};
/**
 * Neither assessed nor paid; declare sets the assessment over it and leaves the payment open.
 */
const unpaid = { assessedMinor: null, paidMinor: null };

/** A file with a document for ten pieces of one item. */
async function customs() {
  // The clock stands at 2026-06-01, after the default days of the declarations (2026-04-10) and
  // events (2026-05-01).
  const core = await testCore({ now: '2026-06-01T09:00:00.000Z', seeded: true });
  const owner = await core.signedIn('sahip');
  const { id: companyId } = await owner.call('companies.create', { code: 'ADA', name: 'Ada' });
  // Spreads the input last, so a test can replace any field. Passing a saved file with its id and
  // version edits that file instead of adding one.
  const saveFile = (input: Partial<FileInput> = {}) =>
    owner.call('istisna.gumrukDosyaKaydet', {
      companyId,
      code: 'G1',
      title: 'Ölçüm cihazları',
      pathway: '5746_3_8',
      fileStatus: 'acik',
      ...DOCUMENT,
      ...input,
    });
  const file = await saveFile();
  const of = { companyId, fileId: file.id };
  const item = await owner.call('istisna.gumrukKalemKaydet', {
    ...of,
    label: 'Spektrometre',
    approvedQty: '10',
  });
  // Makes one line per quantity, all for the same item. Each line is assessed at 100,000 minor
  // units of duty whatever its quantity, so the sums below count lines, not pieces.
  const declare = (declarationNo: string, quantities: readonly string[], declarationDate = '2026-04-10') =>
    owner.call('istisna.gumrukBeyannameKaydet', {
      ...of,
      declarationNo,
      declarationDate,
      lines: quantities.map((qty) => ({
        itemId: item.id,
        qty,
        taxes: { duty: { ...unpaid, assessedMinor: 100_000, exempt: 'evet' } },
      })),
    });
  // The event falls on 2026-05-01 unless rest names another day, which decides whether a revision
  // already holds for a declaration.
  const happen = (
    kind: OperationInput<'istisna.gumrukOlayKaydet'>['kind'],
    qty: string | null,
    rest: Partial<OperationInput<'istisna.gumrukOlayKaydet'>> = {},
  ) =>
    owner.call('istisna.gumrukOlayKaydet', {
      ...of,
      itemId: item.id,
      kind,
      eventDate: '2026-05-01',
      qty,
      ...rest,
    });
  // The caller passes the version it expects the record to have; a record that was archived once
  // is at version 2.
  const setStatus = (
    target: IstisnaTarget,
    { id, version }: { id: string; version: number },
    status: 'aktif' | 'arsiv',
  ) =>
    owner.call('istisna.durumDegistir', { companyId, target, id, version, status, reason: 'Yanlış kayıt' });
  const detail = () => owner.call('istisna.gumrukDetay', of);
  return { core, owner, companyId, of, file, item, saveFile, declare, happen, setStatus, detail };
}

/**
 * Matches an error by the field it points to. toMatchObject compares the length of arrays as well,
 * so exactly one issue is expected.
 */
const at = (path: string) => ({ details: { issues: [{ path }] } });

test('goods under one document in two files are pointed out', async () => {
  const { owner, companyId, saveFile } = await customs();
  const attention = async () => (await owner.call('istisna.gumrukDosyalari', { companyId })).attention;
  // The second file carries the same document number but no goods yet, which is no reason for a
  // notice.
  const { id: fileId } = await saveFile({ code: 'G2' });
  expect(await attention()).toEqual([]);
  // Written in capitals on purpose: the label has to match Spektrometre regardless of case.
  await owner.call('istisna.gumrukKalemKaydet', {
    companyId,
    fileId,
    label: 'SPEKTROMETRE',
    approvedQty: '10',
  });
  expect(await attention()).toEqual([expect.stringContaining('dosyasında da kayıtlı')]);
});

test('what is declared stays within the document, also when it comes back from the archive', async () => {
  const { owner, of, file, item, declare, happen, setStatus, detail, saveFile } = await customs();
  // Each line alone would fit; together they make 11 of 10.
  await expect(declare('B1', ['6', '5'])).rejects.toMatchObject(at('qty'));
  // One day before the document begins, and below one day after it ends.
  await expect(declare('B1', ['1'], '2026-02-28')).rejects.toMatchObject(at('declarationDate'));
  await expect(declare('B1', ['1'], '2027-01-01')).rejects.toMatchObject(at('declarationDate'));
  // The refused declarations left nothing behind.
  expect((await detail()).declarations).toEqual([]);

  // 6 + 4 uses up the document exactly.
  const first = await declare('B1', ['6', '4']);
  // Without lines there is no quantity to object to, so the refusal can only come from the number,
  // which is taken.
  await expect(declare('B1', [])).rejects.toMatchObject(at('declarationNo'));
  // An item with imports can't be archived from under them.
  await expect(setStatus('kalem', item, 'arsiv')).rejects.toMatchObject({ code: 'DOGRULAMA' });
  const [line] = (await detail()).declarations[0]?.lines ?? [];
  if (!line) throw new Error('Bir beyanname kalemi bekleniyordu.');

  // Archived lines and declarations free the document's balance.
  await setStatus('beyanname', first, 'arsiv');
  // 9 fits only because the archived 10 no longer count.
  const second = await declare('B2', ['9']);
  // Bringing the first declaration back would make 19 of 10. The attempt fails, so its version
  // stays at 2 and the same call succeeds once the second one is archived.
  await expect(setStatus('beyanname', { ...first, version: 2 }, 'aktif')).rejects.toMatchObject(at('qty'));
  await setStatus('beyanname', second, 'arsiv');
  await setStatus('beyanname', { ...first, version: 2 }, 'aktif');
  // One line of the two goes to the archive, and a new line of 2 takes part of the room it leaves.
  await setStatus('satir', line, 'arsiv');
  const edit = { ...of, declarationId: first.id, itemId: item.id };
  await owner.call('istisna.gumrukSatirKaydet', { ...edit, qty: '2' });
  await expect(setStatus('satir', { ...line, version: 2 }, 'aktif')).rejects.toMatchObject(at('qty'));

  // After a revision the item itself can still be corrected.
  await happen('revizyon', '20', { eventDate: '2026-04-01' });
  // The same call now passes, as 12 is within the 20 that hold from 2026-04-01.
  await setStatus('satir', { ...line, version: 2 }, 'aktif');
  const saved = { ...of, ...item, label: 'Spektrometre II' };
  // The first quantity of 10 lies below the 12 imported but is unchanged, so only the label is
  // saved. A change to 11 is judged, and refused.
  await owner.call('istisna.gumrukKalemKaydet', { ...saved, approvedQty: '10' });
  await expect(
    owner.call('istisna.gumrukKalemKaydet', { ...saved, version: 2, approvedQty: '11' }),
  ).rejects.toMatchObject(at('approvedQty'));
  // On an earlier day the revision didn't hold yet.
  await expect(
    owner.call('istisna.gumrukBeyannameKaydet', {
      ...of,
      ...first,
      version: 3,
      declarationNo: 'B1',
      declarationDate: '2026-03-15',
    }),
  ).rejects.toMatchObject(at('qty'));

  // Once the file is closed, events and states are refused alike, with the error on the file
  // rather than on the record.
  await saveFile({ ...file, fileStatus: 'kapandi' });
  await expect(happen('kapanis', null)).rejects.toMatchObject(at('fileId'));
  await expect(setStatus('satir', { ...line, version: 3 }, 'arsiv')).rejects.toMatchObject(at('fileId'));
});

test('what is imported after its project was cancelled isn’t exempt for sure', async () => {
  const { owner, companyId, file, saveFile, declare, detail } = await customs();
  // The project ends on 2026-04-30, between the two declarations below.
  const accepted = { approvalRef: 'O-1', approvalDate: '2026-01-02', endDate: '2026-04-30' };
  const own = { companyId, code: 'P-1', title: 'Sensör', ...accepted };
  const project = await owner.call('destek.projeKaydet', { ...own, phase: 'yurutuluyor' });
  await saveFile({ ...file, projectId: project.id });
  await declare('B1', ['2']);
  await declare('B2', ['3'], '2026-05-04');
  // Asks for the details anew each time, since the evaluation changes with the project and not
  // with the file.
  const duty = async () => (await detail()).evaluation.taxes[0];
  // While the project is running both lines count as exempt, even the one from after the end date.
  expect(await duty()).toMatchObject({ exemptConfirmedMinor: 200_000, exemptUnverifiedMinor: 0 });
  // Now the end date counts: the line of 2026-04-10 stays confirmed, that of 2026-05-04 becomes
  // unverified.
  await owner.call('destek.projeKaydet', { ...own, ...project, phase: 'iptal_edildi' });
  expect(await duty()).toMatchObject({ exemptConfirmedMinor: 100_000, exemptUnverifiedMinor: 100_000 });
  // The centre that carries it had lost its certificate before either.
  const { id: centerId } = await owner.call('argeInd.merkezKaydet', {
    companyId,
    centerKind: 'arge_merkezi',
    name: 'Motor',
    filePhase: 'iptal',
    cancelledOn: '2026-04-01',
    minimumRoles: [],
  });
  await owner.call('argeInd.projeBagiKaydet', {
    companyId,
    projectId: project.id,
    centerId,
    beneficiaryPath: 'arge_merkezi',
    activityKind: 'arge',
  });
  // The certificate ended on 2026-04-01, before both imports, so neither exemption is confirmed
  // any longer.
  expect(await duty()).toMatchObject({ exemptConfirmedMinor: 0, exemptUnverifiedMinor: 200_000 });
});

test('a declaration from before a revision is held against what was approved then', async () => {
  const { owner, of, declare, happen } = await customs();
  // Uses up the first approval; the revision to 20 holds only from 2026-05-01.
  const first = await declare('B1', ['10']);
  await happen('revizyon', '20');
  await declare('B2', ['10'], '2026-05-10');
  const renamed = { ...of, ...first, declarationNo: 'B1-A', declarationDate: '2026-04-11' };
  // Fits exactly, with 10 of 10 on 2026-04-11 and 20 of 20 on 2026-05-10, so the old quantities of
  // the declaration must not count beside the new ones.
  await owner.call('istisna.gumrukBeyannameKaydet', renamed);
  // It would leave too little for the import after it.
  await expect(declare('B0', ['1'], '2026-04-01')).rejects.toMatchObject(at('qty'));
});

test('no more becomes of goods than was imported, and a file with a blocker stays open', async () => {
  const { owner, companyId, file, saveFile, declare, happen, setStatus, detail } = await customs();
  await declare('B1', ['8']);
  // Differs from B1 only in case and spacing, and still counts as the same number.
  await expect(declare('b 1', ['1'])).rejects.toMatchObject(at('declarationNo'));
  await expect(happen('kullanimda', null)).rejects.toMatchObject(at('qty'));
  // A revision can't approve less than the 8 already imported.
  await expect(happen('revizyon', '7')).rejects.toMatchObject(at('qty'));
  await expect(happen('amac_disi', '2')).rejects.toMatchObject(at('note'));
  await happen('amac_disi', '2', { note: 'Şubeye devredildi' });
  // What is in use may be sold or returned; neither group exceeds the import.
  const used = await happen('kullanimda', '8');
  // 8 in use already equals the import, so even half a piece is too much.
  await expect(happen('kullanimda', '0.5')).rejects.toMatchObject(at('qty'));
  // Returned goods share their limit with those used off purpose: 2 + 6.5 = 8.5 of 8.
  await expect(happen('iade_ihrac', '6.5')).rejects.toMatchObject(at('qty'));
  await setStatus('olay', used, 'arsiv');
  await happen('kullanimda', '1');
  // The archived 8 would come back beside the new 1, making 9 of 8.
  await expect(setStatus('olay', { ...used, version: 2 }, 'aktif')).rejects.toMatchObject(at('qty'));

  // Goods don't leave before they came.
  const early = { eventDate: '2026-04-09' };
  // The day before the only import.
  await expect(happen('iade_ihrac', '1', early)).rejects.toMatchObject(at('eventDate'));

  const { evaluation } = await detail();
  // The forgone duty is the share of the pieces: 100,000 × 2 / 8 = 25,000.
  expect(evaluation.offPurpose).toMatchObject([{ qty: '2', forgone: [{ amountMinor: 25_000 }] }]);
  // Raises the approval to 12 so that the next declaration fits at 8 + 4. Archiving the revision
  // then puts the approval back to 10 and leaves 12 imported, which is the blocker that keeps the
  // file from being closed.
  const revised = await happen('revizyon', '12', { eventDate: '2026-04-01' });
  await declare('B2', ['4']);
  await setStatus('olay', revised, 'arsiv');
  await expect(saveFile({ ...file, fileStatus: 'kapandi' })).rejects.toMatchObject(at('fileStatus'));

  const list = await owner.call('istisna.gumrukDosyalari', { companyId });
  expect(list).toMatchObject({
    files: [{ itemCount: 1, declarationCount: 2, blockerCount: 1, docState: 'gecerli' }],
    headline: expect.stringMatching(/^1 gümrük dosyası var; \d+ konu/),
  });
  // The report has to carry the item, the note of the event and the text of the blocker, not just
  // the tables.
  const text = await reportText(owner, ISTISNA_REPORT_CODE, { sirket: companyId });
  for (const part of ['Spektrometre', 'Şubeye devredildi', 'onaylı miktarı aşıyor', 'mali müşavirle'])
    expect(text).toContain(part);
});

test('a code belongs to one active file, and a file is judged only by its own papers', async () => {
  const { owner, companyId, file, saveFile, setStatus } = await customs();
  await expect(saveFile()).rejects.toMatchObject(at('code'));
  await expect(saveFile({ code: 'G2', approverRole: 'yonetici_sirket' })).rejects.toMatchObject(
    at('approverRole'),
  );
  // The document would end on 2026-02-01, before its own date of 2026-03-01.
  await expect(saveFile({ code: 'G2', docValidUntil: '2026-02-01' })).rejects.toMatchObject(
    at('docValidUntil'),
  );
  // Archiving frees the code G1 for another file, so the first can't return until that one is
  // archived in turn.
  await setStatus('dosya', file, 'arsiv');
  const other = await saveFile();
  await expect(setStatus('dosya', { ...file, version: 2 }, 'aktif')).rejects.toThrow(/Aynı kodlu/);
  await setStatus('dosya', other, 'arsiv');
  await setStatus('dosya', { ...file, version: 2 }, 'aktif');

  // A file of another company is reported as not found, just like one that doesn't exist.
  const { id: otherCompany } = await owner.call('companies.create', { code: 'B', name: 'Başka' });
  await expect(
    owner.call('istisna.gumrukDetay', { companyId: otherCompany, fileId: file.id }),
  ).rejects.toMatchObject({ code: 'BULUNAMADI' });
  expect((await owner.call('istisna.gumrukDosyalari', { companyId: otherCompany })).headline).toMatch(
    /^Henüz/,
  );
  // One active and one archived file; the refused G2 attempts were never stored.
  expect(
    (await owner.call('istisna.gumrukDosyalari', { companyId, includeArchived: true })).files,
  ).toHaveLength(2);
});

test('an open file warns before its document ends, and is found by the search', async () => {
  const { core, owner, file, saveFile } = await customs();
  // Runs the scan as the system on the given day, so no time has to pass between the steps.
  const scan = (day: string) =>
    scanGumrukAlerts(systemContext(core.database.db, `${day}T09:00:00.000Z`), day);
  // The document ends on 2026-12-31. On 2026-10-01 that is 91 days away and nothing happens; a day
  // later it is 90 and the alert is created.
  expect(scan('2026-10-01').created).toBe(0);
  expect(scan('2026-10-02').created).toBe(1);
  // After the end the existing alert is updated instead of a second one being added.
  expect(scan('2027-01-05').updated).toBe(1);
  const { records } = await owner.call('genelbakis.ara', { q: 'gümrük ölçüm' });
  expect(records).toMatchObject([{ kind: 'gumruk_dosya', id: file.id, companyName: 'Ada' }]);
  // Closing the file settles its alert at the next scan, even though the document has already run
  // out.
  await saveFile({ ...file, fileStatus: 'kapandi' });
  expect(scan('2027-01-05').closed).toBe(1);
});
