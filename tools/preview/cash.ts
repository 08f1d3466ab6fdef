/*
 * Fills one company with sample loans, payments, balances, cheques, cash flow items and a bank
 * statement for the preview. Banks, products, installments and the bank account are saved straight
 * to the database with their history; the rest goes through the program's own requests. Later
 * steps use the ids of earlier ones, so the order matters: bank, loan, installments, payments, and
 * the account before its balance and statement. Dates are counted from the day the program
 * reports. Amounts are whole numbers in hundredths, so 1_086_412_37 is 1,086,412.37.
 */
import { saveWithHistory, systemContext } from '#main/db/history/save.ts';
import { bankAccounts, banks, installments, products } from '#main/db/schema/index.ts';
import type { TestCore } from '#main/testing/test-core.ts';
import { TEST_TIME } from '#main/testing/test-core.ts';
import { pickLines } from '#main/testing/test-picked-file.ts';
import { addDays } from '#shared/dates/iso-date.ts';

/** A month of a treasurer's records, dated around the preview's today. */
export async function addCashRecords(core: TestCore, companyId: string): Promise<void> {
  const { database, request } = core;
  const repo = systemContext(database.db, TEST_TIME);
  // The program's own idea of today is used, not the computer's clock, so that "late" and "due
  // today" hold on the screens too.
  const { asOf } = await request('attention.get', { companyId });
  const day = (offset: number) => addDays(asOf, offset);
  const bankId = saveWithHistory(
    banks,
    { name: 'Anadolu Ticaret Bankası A.Ş.', shortName: 'Anadolu' },
    repo,
  ).id;
  // Shared by the three products; a field written after the spread replaces the one given here.
  const credit = { companyId, bankId, cashNoncash: 'nakit', currency: 'TRY' } as const;
  const terms = {
    ratePeriod: 'yillik',
    dayBasis: 360,
    usedDate: day(-60),
    interestStartDate: day(-60),
  } as const;

  const loan = saveWithHistory(
    products,
    {
      ...credit,
      productType: 'Taksitli ticari kredi',
      contractNo: 'TK-2041',
      installmentFrequency: 'aylik',
      usedAmountMinor: 4_800_000_00,
    },
    repo,
  );
  // Five installments numbered 1 to 5: the first fell due 30 days ago, the second is due today and
  // the others follow at 30-day steps.
  const plan = [-30, 0, 30, 60, 90].map((offset, before) =>
    saveWithHistory(
      installments,
      { productId: loan.id, seqNo: before + 1, dueDate: day(offset), totalMinor: 1_086_412_37 },
      repo,
    ),
  );
  // Takes the first two installments, the overdue one and today's, in the shape the payment
  // requests expect.
  const [late, due] = plan.map(({ id }) => ({ companyId, productId: loan.id, installmentId: id }));
  saveWithHistory(
    products,
    {
      ...credit,
      ...terms,
      productType: 'Spot kredi',
      contractNo: 'SP-118',
      currentRiskMinor: 2_750_000_00,
      maturityDate: day(40),
      interestRate: '0.46',
    },
    repo,
  );
  // The currency must stand after the credit spread, or its TRY would win over USD.
  saveWithHistory(
    products,
    {
      ...credit,
      ...terms,
      productType: 'İhracat kredisi',
      currency: 'USD',
      currentRiskMinor: 85_000_00,
      maturityDate: day(5),
      interestRate: '0.08',
    },
    repo,
  );

  // A part payment: 800,000.00 of 1,086,412.37 leaves 286,412.37 of the overdue installment
  // unpaid.
  if (late)
    await request('payments.pay', { ...late, sourceVersion: 1, amountMinor: 800_000_00, paidDate: day(-2) });
  // Today's installment is prepared for approval with its full amount and isn't paid here.
  if (due)
    await request('paymentApprovals.prepare', { ...due, amountMinor: 1_086_412_37, plannedDate: asOf });
  const bankAccountId = saveWithHistory(
    bankAccounts,
    { companyId, bankId, label: 'Merkez vadesiz', currency: 'TRY' },
    repo,
  ).id;
  // The total equals the closing balance in the last line of the statement imported below; keep
  // the two in step.
  await request('accountBalances.create', {
    companyId,
    bankAccountId,
    balanceDate: day(-1),
    currency: 'TRY',
    totalMinor: 3_412_905_64,
    blockedMinor: 250_000_00,
  });
  // Names the bank and no account, since the account saved above is in TRY.
  await request('accountBalances.create', {
    companyId,
    bankId,
    balanceDate: day(-3),
    currency: 'USD',
    totalMinor: 112_340_18,
  });
  const cheque = { companyId, bankName: 'Marmara Bankası', currency: 'TRY' };
  await request('cheques.create', {
    ...cheque,
    direction: 'alinan',
    chequeNo: '7741203',
    counterparty: 'Ege Yapı Malzemeleri A.Ş.',
    dueDate: day(12),
    amountMinor: 640_250_00,
  });
  await request('cheques.create', {
    ...cheque,
    direction: 'yazilan',
    chequeNo: '0098812',
    counterparty: 'Kuzey Çelik Ltd. Şti.',
    dueDate: day(19),
    amountMinor: 918_400_00,
  });
  await request('cashflowItems.create', {
    companyId,
    kind: 'tahsilat',
    title: 'Aralık hakedişi',
    counterparty: 'Başkent İnşaat A.Ş.',
    dueDate: day(9),
    amountMinor: 1_275_000_00,
  });
  await request('cashflowItems.create', {
    companyId,
    kind: 'odeme',
    title: 'Maaşlar',
    dueDate: day(16),
    amountMinor: 1_140_870_55,
  });
  // Cuts year and month out of the ISO date: "2026-01-05" gives 2026 and 1.
  await request('manualCommissions.create', {
    companyId,
    bankId,
    currency: 'TRY',
    year: Number(asOf.slice(0, 4)),
    month: Number(asOf.slice(5, 7)),
    amountMinor: 4_350_00,
  });
  await addStatement(core, companyId, bankAccountId, day);
  await request('tasks.create', {
    companyId,
    title: 'Spot kredinin yenilenmesini bankayla görüşün',
    dueDate: day(3),
    priority: 'yuksek',
  });
  await request('cashPlans.save', {
    companyId,
    title: 'Banka görüşmesi öncesi',
    scenario: { collectionDelayDays: 14 },
  });
}

async function addStatement(
  core: TestCore,
  companyId: string,
  bankAccountId: string,
  day: (offset: number) => string,
) {
  // Each balance follows from the line before: 4,684,790.14 less 185,000.00 is 4,499,790.14, less
  // 472.13 is 4,499,318.01, less 1,086,412.37 is 3,412,905.64. A changed amount means changing the
  // balances after it. The last line repeats the loan's contract number and installment amount.
  pickLines(core, [
    'Tarih;Açıklama;Tutar;Bakiye',
    `${day(-6)};GELEN EFT - MARMARA TEKSTİL SAN. VE TİC. A.Ş. FATURA BEDELİ;1.480.250,00;4.684.790,14`,
    `${day(-4)};PLAZA YÖNETİMİ ORTAK GİDER PAYI;-185.000,00;4.499.790,14`,
    `${day(-3)};EFT ÜCRETİ VE BSMV;-472,13;4.499.318,01`,
    `${day(0)};TK-2041 KREDİ TAKSİT TAHSİLATI;-1.086.412,37;3.412.905,64`,
  ]);
  // The open request names no file, so the lines must have been picked beforehand. Its token ties
  // the apply request to what was opened, and without an "ok" there is nothing to apply.
  const picked = await core.request('statementImport.open', {});
  if (picked.status === 'ok')
    await core.request('statementImport.apply', { companyId, bankAccountId, token: picked.token });
  // The pattern occurs in the description of the second statement line, which is an outflow like
  // the rule's direction.
  await core.request('statementRules.save', {
    companyId,
    name: 'Plaza aidatı',
    priority: 100,
    pattern: 'plaza yönetimi',
    accountCode: '770.04',
    matchType: 'icerir',
    direction: 'cikis',
    flowClass: 'KIRA',
  });
}
