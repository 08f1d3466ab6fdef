/*
 * Proves that operations whose month is known only from stored records are refused once that month
 * is closed. Five builders first save records through the owner's calls, or straight into a table,
 * and return for each operation the inputs that would change them. The test then closes January
 * and March 2026 for every company, sends all inputs through the router and expects AY_KAPALI each
 * time. The order matters: the builders write into the very months that are closed afterwards.
 * They share one scene, and their results are merged by operation name, so a name returned by two
 * builders would keep only the later inputs.
 */
import { expect, test } from 'vitest';
import type { ProcedureContract } from '#shared/contracts/define.ts';
import { allContracts, type OperationInput, type OperationName } from '#shared/contracts/registry.ts';
import { DEFAULT_LEGAL_PARAMETERS } from '#shared/parametre/seeds/index.ts';
import { inLira } from '#shared/vergi/hesap/inputs.ts';
import { toSonucDto } from '#shared/vergi/hesap/transfer.ts';
import { kdvInputSchema } from '#shared/vergi/kdv/inputs.ts';
import { hesaplaKdv } from '#shared/vergi/kdv/kdv.ts';
import { saveWithHistory } from '../db/history/save.ts';
import { bankAccounts, contributionUses, taxCalculations } from '../db/schema/index.ts';
import { importLedger, TEST_LEDGER, testCustomers } from '../testing/test-customers.ts';
import { pickLines } from '../testing/test-picked-file.ts';

const reason = 'Yanlış girildi';
/**
 * TODAY lies in January 2026, which the test closes. The other two lie in February 2026 and
 * December 2025, which it doesn't close, so a record can be moved out of the closed month or into
 * it.
 */
const [TODAY, OTHER_MONTH, YEAR_END] = ['2026-01-15', '2026-02-16', '2025-12-31'];

/**
 * Ties each list of inputs to its operation's own input type. An operation has several inputs
 * where it can touch a closed month in more than one way.
 */
type Calls = { [Name in OperationName]?: readonly OperationInput<Name>[] };

type Scene = Awaited<ReturnType<typeof testCustomers>>;

/**
 * The company is always the scene's own, so this suits no record of the companies that `bookCalls`
 * creates.
 */
const named = ({ companyId }: Scene, { id, version }: { id: string; version: number }) => ({
  companyId,
  id,
  version,
});

/** Payments, their requests and what a company enters by hand for a day. */
async function cashCalls(scene: Scene): Promise<Calls> {
  const { owner, companyId, bankId, installment, balance, cheque, item } = scene;
  const archived = { status: 'arsiv', reason } as const;
  // Two instalments are needed: this one is paid, so that there is a payment to reverse, and the
  // next one stays unpaid under a request that waits for its decision.
  const due = { ...installment(TODAY, 100_00), amountMinor: 100_00 };
  const { payment } = await owner.call('payments.pay', { ...due, sourceVersion: 1, paidDate: TODAY });
  const waiting = { ...installment(TODAY, 100_00), amountMinor: 100_00 };
  const request = named(
    scene,
    await owner.call('paymentApprovals.prepare', { ...waiting, plannedDate: TODAY }),
  );
  // A commission has no day, only a year and a month; moving it out of January takes both fields,
  // as the update to 12/2025 below does.
  const month = { companyId, bankId, currency: 'TRY', year: 2026, month: 1, amountMinor: 5 };
  const commission = await owner.call('manualCommissions.create', month);
  const [entered, owed, planned] = [
    await balance(5),
    await cheque({ dueDate: TODAY }),
    await item('odeme', TODAY, 5),
  ];
  // The status calls carry no date, and the updates carry one in an open month. The cheque, for
  // example, would go from 15 January to 16 February, so the refusal has to come from the stored
  // date.
  return {
    'payments.reverse': [{ ...named(scene, payment), reason }],
    'paymentApprovals.decide': [{ ...request, decision: 'onayla' }],
    'paymentApprovals.recheck': [request],
    'accountBalances.setStatus': [{ ...named(scene, entered), ...archived }],
    'cheques.setStatus': [{ ...named(scene, owed), ...archived }],
    'manualCommissions.setStatus': [{ ...named(scene, commission), ...archived }],
    'cashflowItems.setStatus': [{ ...named(scene, planned), status: 'gerceklesti' }],
    'accountBalances.update': [{ ...entered, balanceDate: YEAR_END }],
    'cheques.update': [{ ...owed, dueDate: OTHER_MONTH, amountMinor: 7 }],
    'manualCommissions.update': [{ ...commission, year: 2025, month: 12 }],
    'cashflowItems.update': [{ ...planned, dueDate: OTHER_MONTH, amountMinor: 7 }],
  };
}

/** Instalments, costs and statements of banks. */
async function bankCalls(scene: Scene): Promise<Calls> {
  const { core, owner, second, repo, companyId, bankId, installment, cheque } = scene;
  const { productId, installmentId } = installment(TODAY, 100_00);
  const plan = { companyId, productId, productVersion: 1 };
  // One minor unit more than the stored 100_00, so the correction changes the amount as well as
  // the date.
  const corrected = { companyId, id: installmentId, version: 1, totalMinor: 100_01 };
  const cost = { companyId, bankId, currency: 'TRY', agreedMinor: 5, chargedMinor: 5 };
  const stored = named(scene, await owner.call('bankCosts.create', { ...cost, costDate: TODAY }));

  // The second instalment of the file falls in March, and the product that it is meant for has one
  // due on 15 January.
  pickLines(core, ['Taksit No;Vade Tarihi;Taksit Tutarı', '1;16.02.2026;100', '2;16.03.2026;100']);
  // Opened by the second user, because the test later sends the call with this token in that
  // user's session.
  const picked = await second.call('bankImport.open', { kind: 'plan' });
  if (picked.status !== 'ok') throw new Error('Plan açılamadı.');
  const { token, suggestedSheet: sheet, sheets } = picked;
  const file = { token, sheet, mapping: sheets[0]?.mapping ?? {}, asOf: TODAY };

  const account = { companyId, bankId, label: 'Vadesiz', currency: 'TRY' };
  const bankAccountId = saveWithHistory(bankAccounts, account, repo).id;
  // Imports a statement of one row. `read` fetches it anew at each call, so a version taken from
  // it is the current one even after a balance was applied.
  async function statement(row: string) {
    pickLines(core, ['Tarih;Açıklama;Tutar;Bakiye', row]);
    const opened = await owner.call('statementImport.open', {});
    const ofFile = { companyId, bankAccountId, token: opened.status === 'ok' ? opened.token : '' };
    const { statementId: id } = await owner.call('statementImport.apply', ofFile);
    return { id, read: () => owner.call('bankStatements.get', { id }) };
  }
  // Has the day and the amount of the statement row below, where 250,75 is 250_75 in minor units.
  // The call that applies the line names no target of its own.
  await cheque({ chequeNo: '7', dueDate: '2026-01-09', amountMinor: 250_75 });
  const [line] = (await (await statement('09.01.2026;Çek;250,75;900')).read()).lines;
  // The balances follow on from each other: 900 less 5 is 895, and less 5 again is 890. This
  // statement's balance is applied before the months close, while the next one's is left for the
  // tested call.
  const entered = await statement('12.01.2026;Masraf;-5;895');
  await owner.call('bankStatements.applyBalance', { companyId, id: entered.id });
  const open = await statement('14.01.2026;Masraf;-5;890');
  // The two plans cross the border in both directions: the first replaces an instalment of January
  // with one of February, the second puts one of January in place of one of February.
  return {
    'installments.replacePlan': [
      { ...plan, lines: [{ dueDate: OTHER_MONTH, totalMinor: 5 }] },
      {
        ...plan,
        productId: installment(OTHER_MONTH, 5).productId,
        lines: [{ dueDate: TODAY, totalMinor: 5 }],
      },
    ],
    'installments.update': [{ ...corrected, dueDate: OTHER_MONTH }],
    'bankImport.planApply': [{ ...plan, ...file }],
    'bankCosts.create': [{ ...cost, costDate: TODAY }],
    'bankCosts.update': [{ ...cost, ...stored, costDate: YEAR_END }],
    'bankCosts.setStatus': [{ ...stored, status: 'arsiv', reason }],
    'bankStatements.setStatus': [
      { ...named(scene, (await entered.read()).statement), status: 'arsiv', reason },
    ],
    'bankStatements.applyBalance': [{ companyId, id: open.id }],
    'statementLines.apply': [{ companyId, lineId: line?.id ?? '', version: line?.version ?? 0 }],
  };
}

/** Letters, promises and notes of customers. */
async function customerCalls(scene: Scene): Promise<Calls> {
  const { core, owner, companyId, periodId } = scene;
  await importLedger(core, companyId, TEST_LEDGER);
  const letters = { companyId, periodId, yon: 'musteri', tarih: YEAR_END } as const;
  // Only C1 gets its letter now, for the follow-up calls to work on; C11 is kept for the tested
  // `uret`.
  const { olusan } = await owner.call('cariMutabakat.uret', { ...letters, anahtarlar: ['C1'] });
  const letter = { id: olusan[0]?.id ?? '', version: 1 };
  const promise = await owner.call('tahsilatSozu.ekle', {
    companyId,
    unvan: 'Demir',
    tarih: '2026-01-09',
    tutarMinor: 80_00,
  });
  const outcome = { id: promise.id, version: 1 };
  // Leaves out the issue date, the one field in which the two notes and their updates are meant to
  // cross months.
  const note = {
    companyId,
    direction: 'alacak',
    noteNo: 'A1',
    counterparty: 'Çelik',
    dueDate: '2026-03-31',
    amountMinor: 5,
    currency: 'TRY',
  } as const;
  const issued = await owner.call('senet.create', { ...note, issueDate: '2026-01-05' });
  const earlier = await owner.call('senet.create', { ...note, noteNo: 'A2', issueDate: YEAR_END });
  // Both outcomes of the promise start from version 1, which holds because a refused call writes
  // nothing. The notes move from 5 January to 31 December and the other way round.
  return {
    'cariMutabakat.uret': [{ ...letters, anahtarlar: ['C11'] }],
    'cariMutabakat.gonderildi': [{ ...letter, tarih: TODAY, kanal: 'posta' }],
    'cariMutabakat.hatirlatma': [{ ...letter, hatirlatmaTarihi: OTHER_MONTH }],
    'cariMutabakat.yanit': [{ ...letter, yanit: 'mutabik', tarih: TODAY }],
    'cariMutabakat.gorevOlustur': [letter],
    'cariMutabakat.arsivle': [{ ...letter, status: 'arsiv', reason }],
    'tahsilatSozu.durumIsle': [
      { ...outcome, islem: 'tahsil_edildi', tarih: TODAY, tutarMinor: 80_00 },
      { ...outcome, islem: 'ertelendi', yeniTarih: '2026-01-30' },
    ],
    'senet.update': [
      { ...note, ...named(scene, issued), issueDate: YEAR_END },
      { ...note, ...named(scene, earlier), noteNo: 'A2', issueDate: '2026-01-05' },
    ],
  };
}

/** The book of a company without a balance sheet, and a certificate's use. */
async function bookCalls(scene: Scene): Promise<Calls> {
  const { core, owner, second, repo, companyId } = scene;
  const book = await owner.call('companies.create', {
    code: 'BORA',
    name: 'Bora',
    companyType: 'SAHIS',
    bookType: 'isletme',
  });
  const { id: periodId } = await owner.call('periods.create', {
    companyId: book.id,
    year: 2026,
    interimMonths: 3,
  });
  // Calls on the book take this company and period, not the scene's.
  const place = { companyId: book.id, periodId };
  // The VAT agrees with its rate: 0.2 of 100_00 is 20_00.
  const entry = {
    entryDate: TODAY,
    documentNo: 'A-1',
    documentType: 'fatura',
    kind: 'emtia_satis',
    description: 'Satış',
    amountMinor: 100_00,
    vatRate: '0.2',
    vatMinor: 20_00,
    withholdingMinor: 0,
    collected: true,
  } as const;
  const { created } = await owner.call('defter.kayitEkle', { ...place, rows: [entry] });
  const lawyer = await owner.call('companies.create', {
    code: 'AV',
    name: 'Avukat',
    companyType: 'SERBEST_MESLEK',
    bookType: 'serbest_meslek',
  });
  const ofLawyer = { companyId: lawyer.id, year: 2026, interimMonths: 3 };
  // Entered as not yet collected, so that `defter.kayitTahsil` has something to collect on a day
  // in January.
  const fee = await owner.call('defter.kayitEkle', {
    companyId: lawyer.id,
    periodId: (await owner.call('periods.create', ofLawyer)).id,
    rows: [{ ...entry, kind: 'gelir', collected: false }],
  });
  pickLines(core, ['Tarih;Belge No;Kayıt Türü;Açıklama;Tutar', '15.01.2026;A-2;Emtia Satışı;Satış;100']);
  // As with the plan, the second user opens the list whose token is sent later.
  const picked = await second.call('defter.dosyaSec', place);
  if (picked.status !== 'ok' || !picked.suggestion) throw new Error('Liste tanınmadı.');
  const certificate = await owner.call('tesvik.certificateAdd', {
    companyId,
    certificateNo: '512',
    applicationDate: '2025-09-01',
    issueDate: '2025-10-01',
    investmentMinor: 5,
    contributionRate: '0.300000',
    discountRate: '0.600000',
  });
  // Written straight to the table with its quarter, 2026-Q1, which contains both closed months.
  const use = saveWithHistory(
    contributionUses,
    {
      companyId,
      certificateId: certificate.id,
      period: '2026-Q1',
      source: 'yatirim',
      cumulativeBaseMinor: 5,
      taxableBaseMinor: 5,
      usedContributionMinor: 1,
      corporateRate: '0.25',
      discountRate: '0.6',
    },
    repo,
  );
  // The certificate's calls name a quarter instead of a day, and the cancellations only an entry's
  // id and version. The period's update would carry its end on to 30 April, past the closed March.
  return {
    'tesvik.useStatus': [{ ...named(scene, use), status: 'iptal', reason }],
    'tesvik.useAdd': [
      {
        companyId,
        certificateId: certificate.id,
        period: '2026-Q1',
        source: 'yatirim',
        taxableBaseMinor: 9,
      },
    ],
    'indirimliKv.kazancKaydet': [{ companyId, period: '2026-Q1', source: 'yatirim', amountMinor: 9 }],
    'defter.kayitEkle': [{ ...place, rows: [{ ...entry, documentNo: 'A-3' }] }],
    'defter.iceAktar': [
      {
        ...place,
        ...picked.suggestion,
        token: picked.token,
        defaultKind: 'emtia_satis',
        acceptDoubts: true,
      },
    ],
    'defter.kayitIptal': [{ id: created[0]?.id ?? '', version: 1, reason }],
    'defter.kayitlariIptal': [{ items: [{ id: created[0]?.id ?? '', version: 1 }], reason }],
    'defter.kayitTahsil': [{ id: fee.created[0]?.id ?? '', version: 1, collectedOn: TODAY }],
    'defter.ozetKaydet': [{ ...place, span: '3ay' }],
    'periods.update': [
      { id: periodId, version: 1, year: 2026, startDate: '2026-01-01', endDate: '2026-04-30', reason },
    ],
  };
}

/** Returns that were filed in the month: only a later one corrects them. */
async function returnCalls({ owner, repo, companyId }: Scene): Promise<Calls> {
  // The return is for December, which stays open; it is the filing day, 15 January, that falls in
  // a closed month.
  const filed = {
    companyId,
    kind: 'kdv1',
    periodLabel: '2025-12',
    status: 'verildi',
    filedAt: TODAY,
    totals: { matrahMinor: 5 },
  } as const;
  const { id, version } = await owner.call('beyanname.kaydet', filed);
  // Parsing fills in what the schema gives by default, so the stored input is complete enough to
  // be calculated from.
  const input = kdvInputSchema.parse({
    mod: 'donem',
    donem: filed.periodLabel,
    satislar: [{ oranTuru: 'genel', matrahMinor: 7 }],
  });
  const result = toSonucDto(hesaplaKdv(inLira(input), { defter: DEFAULT_LEGAL_PARAMETERS }));
  // Both the period and the date of the calculation lie in December, so January enters only with
  // the `filedAt` of the call that derives a return from it.
  const calculation = saveWithHistory(
    taxCalculations,
    {
      companyId,
      kind: 'kdv',
      title: 'Aralık',
      periodLabel: filed.periodLabel,
      asOf: YEAR_END,
      summary: '',
      inputJson: JSON.stringify(input),
      resultJson: JSON.stringify(result),
      sourcesJson: '[]',
      basisJson: '{}',
    },
    repo,
  );
  // The first input files a return anew; the second would take the stored one back to a draft.
  return {
    'beyanname.kaydet': [filed, { ...filed, id, version, status: 'taslak' }],
    'beyanname.sil': [{ id, version, status: 'arsiv', reason }],
    'beyanname.hesaptanTuret': [{ taxCalculationId: calculation.id, status: 'verildi', filedAt: TODAY }],
  };
}

test('what only the records date is refused in a closed month as well', async () => {
  const scene = await testCustomers();
  const { owner, second } = scene;
  const calls: Calls = {
    ...(await cashCalls(scene)),
    ...(await bankCalls(scene)),
    ...(await customerCalls(scene)),
    ...(await bookCalls(scene)),
    ...(await returnCalls(scene)),
  };
  // Their contract names no month, and says that the handler checks the record's.
  const checkedByHandler = (allContracts as readonly ProcedureContract[])
    .filter(({ periodExempt = '' }) => /denetle(ni)?r\.$/.test(periodExempt))
    .map(({ name }) => name);
  // Every contract whose exemption text ends in "denetler." or "denetlenir." must have inputs
  // here, so a new one without them fails at this line. Further operations may be listed too.
  expect(Object.keys(calls)).toEqual(expect.arrayContaining(checkedByHandler));

  // The list is read after the builders have run, so it also holds the companies that `bookCalls`
  // made.
  for (const { id: companyId } of await owner.call('companies.list', {}))
    for (const month of ['2026-01', '2026-03'])
      await owner.call('periods.closeMonth', { companyId, month, reason: 'Beyanname verildi' });
  // From here the calls run as the second user, who opened the plan and the list of entries.
  scene.core.sessions.start(second.user);
  // Gathers the failures instead of stopping at the first, so one run names every operation that
  // gave way.
  const gaveWay: string[] = [];
  for (const [name, inputs] of Object.entries(calls))
    for (const input of inputs) {
      const answer = await scene.core.router.dispatch(name, input);
      // Another refusal, such as one for an outdated version, counts as a failure too: it would
      // not show that the month was checked.
      if (answer.ok || answer.error.code !== 'AY_KAPALI')
        gaveWay.push(`${name}: ${answer.ok ? 'yazıldı' : answer.error.message}`);
    }
  expect(gaveWay).toEqual([]);
});
