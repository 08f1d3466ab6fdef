/*
 * Plays one client through returns, recorded payments and a bank statement, and checks which taxes
 * stay open and which alerts follow. For each case toldOf starts a fresh core, types in the
 * returns, books the recorded payments, loads the statement and then asks three places: the
 * calendar's items, the office's pending tax on two days, and the alerts of a scan. The cases are
 * plain data in one table and share nothing but the constants above it. The order inside toldOf
 * matters, since the clock moves forward in steps and the statement is applied to what was
 * recorded before it.
 */
import { expect, test } from 'vitest';
import type { DeclarationKind } from '#shared/beyanname/kinds.ts';
import { addDays } from '#shared/dates/iso-date.ts';
import { systemContext } from '../../db/history/save.ts';
import { listUnresolvedAlerts } from '../../testing/open-alerts.ts';
import { testCore } from '../../testing/test-core.ts';
import { pickLines } from '../../testing/test-picked-file.ts';
import { scanTaxCalendarAlerts } from './alerts.ts';

/**
 * lira is what the return says is to be paid, without the stamp duty on the return itself. The
 * label follows the kind: '2026-10' is a month, '2026-Q3' a quarter of provisional tax, '2025' a
 * whole year. Two entries with the same kind and label are a return and its correction, in that
 * order.
 */
type Filed = readonly [kind: DeclarationKind, periodLabel: string, filedAt: string, lira: number];
/**
 * A payment that was booked in the program rather than read from the bank; on serves both as its
 * due day and as the day on which it was settled.
 */
type Paid = readonly [title: string, on: string, lira: number];

/**
 * The day on which a case types in its returns and loads its statement, unless it names another.
 * October's withheld tax was due by 26.11. and its VAT by 30.11., so both are overdue by now.
 */
const TODAY = '2026-12-10';
/**
 * The cases add 791,00 of stamp duty, so 19.031,35 settles this return just as 18.240,35 does, and
 * so do 19.032 and 19.100, which are rounded up. 18.890 lies between the two sums and settles
 * nothing. A late payment carries a surcharge: 19.195,65 on 07.12.2026 is 19.031,35 and 164,30 for
 * the seven days since 30.11., at 3,7 per cent for thirty days.
 */
const VAT: Filed = ['kdv1', '2026-10', '2026-11-20', 18_240.35];
/** 7.000 withheld and 615,90 stamp duty of the wages. */
const WITHHELD: Filed = ['muhtasar', '2026-10', '2026-11-20', 7_615.9];
/**
 * The cases pay it as 13.430,87, which is 1.085,20 more for stamp duties. Where only VAT is paid,
 * the whole 12.345,67 has to stay open, so a payment for one tax must not spill over to this one.
 */
const PROVISIONAL: Filed = ['gecici', '2026-Q3', '2026-11-10', 12_345.67];
/**
 * Lies after both of October's returns were filed and before either tax was due, so a payment on
 * this day has no surcharge in it.
 */
const DAY = '24.11.2026';
/**
 * Together they are 25.856,25, and 27.586,95 with the stamp duties of the two returns, 791,00 and
 * 939,70. The duties can also be moved on their own: with the 615,90 of the wages they make
 * 2.346,60, which is why 18.240,35, 7.000 and 2.346,60 settle both taxes.
 */
const BOTH = [VAT, WITHHELD];

/** What the calendar and the office call open, the office also a month later, and which alerts are raised then. */
async function toldOf(
  filed: readonly Filed[],
  moved: readonly string[],
  recorded: readonly Paid[],
  today: string,
) {
  // Exactly 26 days: 2026-12-10 becomes 2027-01-05. Both the scan and the second question to the
  // office use this day.
  const aMonthLater = addDays(today, 26);
  // The clock starts ahead of the earliest return in the cases, filed on 2026-02-23, so the
  // company and its client record exist before anything is filed or paid.
  const core = await testCore({ now: '2026-01-05T09:00:00.000Z', seeded: true });
  const owner = await core.signedIn('sahip');
  // A return of the kind diger stands for a person's yearly income tax here, so that case alone
  // needs SAHIS instead of a limited company.
  const isPerson = filed.some(([kind]) => kind === 'diger');
  const card = { code: 'ADA', name: 'Ada', companyType: isPerson ? 'SAHIS' : 'LTD' } as const;
  const { id: companyId } = await owner.call('companies.create', card);
  // These two have no returns of their own. They exist so that a statement line can hold another
  // client's name without being about that client: MARMARA KURUMLAR VD is a tax office and AHMET
  // YILMAZ gave the order, and both payments still have to count for ADA.
  for (const [code, name] of [
    ['MRM', 'Marmara Ltd. Şti.'],
    ['AHM', 'Ahmet Yılmaz'],
  ] as const)
    await owner.call('companies.create', { code, name });
  await owner.call('ofis.mukellefKaydet', { companyId, startedOn: '2026-01-01' });
  // The returns are typed in on this day although filedAt lies earlier, and the bank's payments
  // mostly do too. A payment can therefore be older than the entry of the return that it settles.
  core.setNow(`${today}T09:00:00.000Z`);
  // The entries are saved one after another, so a correction comes after the return that it
  // replaces: once 20.240,35 follows 18.240,35 and the latter was paid, 2.000 stays open.
  // Math.round is needed because a product such as 1.1 * 100 isn't exactly 110. A return of 0 is
  // saved as well, since its stamp duty can still be owed.
  for (const [kind, periodLabel, filedAt, lira] of filed)
    await owner.call('beyanname.kaydet', {
      companyId,
      kind,
      periodLabel,
      status: 'verildi',
      filedAt,
      totals: { odenecekMinor: Math.round(lira * 100) },
      note: kind === 'diger' ? 'Yıllık gelir vergisi' : null,
    });
  // Booked before the statement is loaded, so the bank's lines meet payments that exist already
  // and must not count them a second time. One line of 18.240,35 against a booking of the same sum
  // six days later settles the tax once, with no alert. Where the statement shows the sum twice
  // against one booking, the second is too much. Without any line of a tax, the bookings alone
  // settle it.
  for (const [title, dueDate, lira] of recorded) {
    const fields = { companyId, kind: 'odeme', title, dueDate } as const;
    const item = await owner.call('cashflowItems.create', { ...fields, amountMinor: Math.round(lira * 100) });
    await owner.call('cashflowItems.setStatus', { ...item, status: 'gerceklesti', settledOn: dueDate });
  }
  const bank = await owner.call('banks.create', { name: 'Kuzey', shortName: 'Kuzey', branch: 'Merkez' });
  const account = { companyId, bankId: bank.id, label: 'Vadesiz', currency: 'TRY' };
  const { id: bankAccountId } = await owner.call('bankAccounts.create', account);
  // The lines have to be ready before statementImport.open, which gets no file in its arguments.
  // The interest of 09.12.2026 is added in every case, so the statement has a line even where
  // moved is empty. It also lies after the last days for October's taxes, so the time in which
  // they should have been paid is within the statement.
  pickLines(core, ['Tarih;Açıklama;Tutar', ...moved, '09.12.2026;FAİZ;10']);
  const picked = await owner.call('statementImport.open', {});
  // Only a result whose status is ok is known to have a token, so the type has to be narrowed
  // before the token is read.
  const token = picked.status === 'ok' ? picked.token : '';
  await owner.call('statementImport.apply', { companyId, bankAccountId, token });
  // Keyed by id, so an item that is listed under both years counts once. Both years are asked for
  // because a return for December 2026 is filed and paid in 2027. An item without an amount counts
  // as 0.
  const items = new Map<string, number>();
  for (const year of [2026, 2027])
    for (const { id, unplannedMinor } of (await owner.call('uyum.takvim', { companyId, year })).items)
      items.set(id, unplannedMinor ?? 0);
  // The value is taken as lira, unlike the hundredths of unplannedMinor, for it is compared with
  // open as it stands. Number also accepts it as text, and a missing value counts as nothing
  // pending.
  const pending = async () => {
    const { summary } = await owner.call('ofis.donemIsleri', { companyId });
    return Number(summary.pendingTax.value ?? 0);
  };
  // Has to be read before the clock moves on, since it stands for the office's answer on today.
  const inOffice = await pending();
  const repo = systemContext(core.database.db, `${today}T09:00:00.000Z`);
  // The scan gets its day as an argument, so it can look ahead while the core's clock still stands
  // at today. It comes after the import, because the loaded payments decide which taxes it raises.
  scanTaxCalendarAlerts(repo, aMonthLater);
  // Whole hundredths are added up and divided once, which gives exactly the number written in a
  // case: 1824035 less 734050 is 1089985, and a hundredth of that equals 10_899.85. Adding up
  // fractions of lira could miss it by a trace, and toEqual has no tolerance.
  const open = [...items.values()].reduce((sum, minor) => sum + minor, 0) / 100;
  // Each title is cut down to the words that hold its verdict: ödenmemiş calls a tax unpaid,
  // ödendi mi asks whether it was paid, fazla says that too much was. Titles with none of them are
  // dropped. The list isn't sorted, so the order of the alerts is part of what a case expects,
  // such as fazla before ödendi mi.
  const alerts = listUnresolvedAlerts(repo.db, ['vade']).flatMap(
    ({ title }) => /ödenmemiş|ödendi mi|fazla/.exec(title)?.[0] ?? [],
  );
  // Apart from the scan, only the clock changes between the two readings of the office, so a tax
  // that opened or closed merely because time went by would show as a difference between them.
  core.setNow(`${aMonthLater}T09:00:00.000Z`);
  return { open, inOffice: [inOffice, await pending()], alerts };
}

// open is in lira and summed over all taxes. A case that needs another day has to pass [] for
// recorded first, as both are found by position. A sum with more than one reading must settle
// nothing: 10.000 beside VAT alone leaves 8.240,35, but beside two taxes it could belong to
// either, so 25.856,25 stays open and both are asked about. The text counts as much as the sum:
// 25.856,25 to the tax administration settles both taxes, while the same by EFT to a stationer
// settles neither.
test.each<[string, Filed[], string[], open: number, alerts: string[], recorded?: Paid[], today?: string]>([
  [
    'where the tax office and who gave the order are called like other clients',
    BOTH,
    [`${DAY};MARMARA KURUMLAR VD KDV 10/2026;-19031,35`, `${DAY};AHMET YILMAZ MUHTASAR 10/2026;-7615,90`],
    0,
    [],
  ],
  [
    'withheld tax and its stamp duty as two debts',
    [WITHHELD],
    [
      `${DAY};VERGİ TAHSİLATI GELİR STOPAJ 10/2026;-7000`,
      `${DAY};VERGİ TAHSİLATI DAMGA VERGİSİ 10/2026;-615,90`,
    ],
    0,
    [],
  ],
  [
    'both late with their surcharges',
    [WITHHELD],
    ['08.12.2026;0003 GELİR VERGİSİ S.;-7103,60', '08.12.2026;1047 DAMGA VERGİSİ;-625,02'],
    0,
    [],
  ],
  [
    'all stamp duties of a day in one payment',
    BOTH,
    [
      `${DAY};0015 KATMA DEĞER VERGİSİ;-18240,35`,
      `${DAY};0003 GELİR VERGİSİ S.;-7000`,
      `${DAY};DAMGA VERGİSİ;-2346,60`,
    ],
    0,
    [],
  ],
  [
    'the stamp duties alone by their name',
    [WITHHELD],
    [`${DAY};VERGİ TAHSİLATI;-7000`, `${DAY};VERGİ TAHSİLATI DAMGA V.;-1555,60`],
    0,
    [],
  ],
  [
    'a late tax with its surcharge, on the last day of one that is near',
    [
      ['kdv1', '2026-10', '2026-11-20', 9_800],
      ['muhtasar', '2026-10', '2026-11-20', 9_344.1],
    ],
    ['30.11.2026;VERGİ TAHSİLATI;-10334,53'],
    9_800,
    ['ödenmemiş'],
  ],
  ['merely something near the tax', [VAT], [`${DAY};VERGİ TAHSİLATI;-18890`], 18_240.35, ['ödendi mi']],
  [
    'all debts of a day without their names',
    BOTH,
    [`${DAY};BORNOVA VD;-18240,35`, `${DAY};BORNOVA VD;-7000`, `${DAY};BORNOVA VD;-615,90`],
    0,
    [],
  ],
  [
    'two taxes under the code of one',
    BOTH,
    [`${DAY};VRG THS 0015 202610;-18240,35`, `${DAY};VRG THS 0015 202610;-7615,90`],
    0,
    [],
  ],
  [
    'a part of a tax by its code and its month',
    [VAT],
    [`${DAY};E-Vergi Tahsilatı 0015 10/2026;-7340,50`],
    10_899.85,
    ['ödenmemiş'],
  ],
  ['a part of a tax by its code', [VAT], [`${DAY};0015-202610202610-77;-10000`], 8_240.35, ['ödenmemiş']],
  ['a round part of a tax', [VAT], [`${DAY};VERGİ TAHSİLATI;-10000`], 8_240.35, ['ödenmemiş']],
  [
    'an instalment of older taxes',
    [VAT],
    [`${DAY};VERGİ TAHSİLATI 7440 SAYILI KANUN TAKSİT;-10000`],
    18_240.35,
    ['ödendi mi'],
  ],
  [
    'a round sum that was paid alike beside a month without an open tax',
    [['kdv1', '2026-09', '2026-10-20', 17_110.2], VAT],
    [
      '28.10.2026;VERGİ TAHSİLATI;-17110,20',
      '30.10.2026;VERGİ TAHSİLATI;-15400',
      '30.11.2026;VERGİ TAHSİLATI;-15400',
    ],
    18_240.35,
    ['ödenmemiş'],
  ],
  [
    'a sum just above a tax that was paid alike beside a month without an open one',
    [['kdv1', '2026-09', '2026-10-20', 17_110.2], VAT],
    [
      '28.10.2026;VERGİ TAHSİLATI;-17110,20',
      '30.10.2026;VERGİ TAHSİLATI;-18300',
      '30.11.2026;VERGİ TAHSİLATI;-18300',
    ],
    18_240.35,
    ['ödendi mi'],
  ],
  [
    'a round part of one of two taxes',
    BOTH,
    [`${DAY};VERGİ TAHSİLATI;-10000`],
    25_856.25,
    ['ödendi mi', 'ödendi mi'],
  ],
  [
    'a round part of a tax, and the rest and another one a month later with their surcharges',
    [
      ['kdv1', '2026-09', '2026-10-20', 18_240.35],
      ['muhtasar', '2026-09', '2026-10-20', 7_615.9],
    ],
    [
      '26.10.2026;VERGİ TAHSİLATI;-10000',
      '28.11.2026;VERGİ TAHSİLATI;-8545,24',
      '28.11.2026;VERGİ TAHSİLATI;-7916,47',
    ],
    0,
    [],
  ],
  [
    'a return’s stamp duty beside a small VAT that nobody has paid',
    [['kdv1', '2026-10', '2026-11-20', 900.3]],
    [`${DAY};VERGİ ÖDEMESİ 1048-DAMGA VERGİSİ;-939,70`],
    900.3,
    ['ödendi mi'],
  ],
  [
    'a tax that was noted as its return says it, and moved as its slip',
    BOTH,
    [`${DAY};VERGİ TAHSİLATI;-19031,35`, `${DAY};VERGİ TAHSİLATI;-8555,60`],
    0,
    [],
    [
      ['KDV Ekim', '2026-11-24', 18_240.35],
      ['Muhtasar Ekim', '2026-11-24', 7_616],
    ],
  ],
  ['a slip of 19.031,35 that was rounded up', [VAT], [`${DAY};VERGİ TAHSİLATI;-19032`], 0, []],
  [
    'VAT and withheld tax in one sum before their returns were typed in',
    [
      ['kdv1', '2026-06', '2026-07-28', 55_119.81],
      ['muhtasar', '2026-06', '2026-07-27', 5_601],
      ['kdv1', '2026-07', '2026-08-28', 55_119.81],
      ['muhtasar', '2026-07', '2026-08-26', 5_601],
    ],
    ['23.07.2026;KDV VE MUHTASAR ÖDEMESİ;-60720,81', '23.08.2026;KDV VE MUHTASAR ÖDEMESİ;-60720,81'],
    0,
    [],
  ],
  [
    'each month’s slip of 20.562,22 rounded up, and nothing for a month between them',
    [
      ['kdv1', '2026-08', '2026-09-20', 19_771.22],
      ['kdv1', '2026-09', '2026-10-20', 19_771.22],
      ['kdv1', '2026-10', '2026-11-20', 19_771.22],
    ],
    ['28.09.2026;KDV ÖDEMESİ;-20563', '30.11.2026;KDV ÖDEMESİ;-20563'],
    19_771.22,
    ['ödenmemiş'],
    [],
    '2026-12-04',
  ],
  [
    'a vehicle’s tax after the last day of a VAT that nobody has paid',
    [VAT],
    ['04.12.2026;VERGİ TAHSİLATI;-19500'],
    18_240.35,
    ['ödendi mi'],
  ],
  [
    'a late VAT in one sum with the surcharge that alone is named',
    [VAT],
    ['30.12.2026;VERGİ TAHSİLATI KDV 10/2026 GECİKME ZAMMI;-19706,24'],
    0,
    [],
    [],
    '2027-01-04',
  ],
  ['withheld tax whose name the bank cuts off', [WITHHELD], [`${DAY};0003 GELİR VERGİSİ S.;-8555,60`], 0, []],
  [
    'a slip with a stamp duty of the new year, which isn’t known yet',
    [['kdv1', '2026-12', '2027-01-20', 18_240.35]],
    ['28.01.2027;İNTERNET BANKACILIĞI ÖDEME;-19311,45'],
    0,
    [],
    [],
    '2027-02-10',
  ],
  [
    'a sum near another slip, once one had just the stamp duty that is expected of the new year',
    [
      ['kdv1', '2026-12', '2027-01-20', 18_240.35],
      ['gecici', '2026-Q4', '2027-02-10', 8_432.6],
    ],
    ['28.01.2027;VERGİ TAHSİLATI;-19251,45', '12.02.2027;VERGİ TAHSİLATI;-9700'],
    8_432.6,
    ['ödendi mi'],
    [],
    '2027-03-20',
  ],
  ['two taxes at once', BOTH, [`${DAY};GELİR İDARESİ BAŞKANLIĞI ÖDEME;-25856,25`], 0, []],
  ['two taxes at once without a word of them', BOTH, [`${DAY};İNTERNET BANKACILIĞI ÖDEME;-25856,25`], 0, []],
  [
    'as much to others',
    BOTH,
    [`${DAY};EFT YILMAZ KIRTASİYE;-25856,25`],
    25_856.25,
    ['ödendi mi', 'ödendi mi'],
  ],
  [
    'a tax before its correction',
    [VAT, ['kdv1', '2026-10', '2026-12-05', 20_240.35]],
    [`${DAY};VERGİ TAHSİLATI KDV 10/2026;-18240,35`],
    2_000,
    ['ödenmemiş'],
  ],
  [
    'a tax that was lowered since',
    [VAT, ['kdv1', '2026-10', '2026-12-05', 17_940.35]],
    [`${DAY};VERGİ TAHSİLATI KDV 10/2026;-18240,35`],
    0,
    ['fazla'],
  ],
  [
    'both VAT returns as “KDV”',
    [VAT, ['kdv2', '2026-10', '2026-11-20', 3_000.4]],
    [`${DAY};VERGİ TAHSİLATI KDV 10/2026;-18240,35`, `${DAY};VERGİ TAHSİLATI KDV 10/2026;-3000,40`],
    0,
    [],
  ],
  [
    'the second VAT return as “KDV”, some days late with its surcharge',
    [VAT, ['kdv2', '2026-10', '2026-11-20', 3_000.4]],
    ['30.11.2026;KDV ÖDEMESİ;-3809,90', '30.11.2026;KDV ÖDEMESİ;-19031,35'],
    0,
    [],
  ],
  [
    'a tax in three parts, of which two are late and the last has all surcharges',
    [VAT],
    [
      '30.11.2026;VERGİ TAHSİLATI;-5000',
      '04.12.2026;VERGİ TAHSİLATI;-5000',
      '08.12.2026;VERGİ TAHSİLATI;-9137,32',
    ],
    0,
    [],
  ],
  [
    'two late taxes with their surcharges, each rounded up to fifty liras',
    BOTH,
    ['08.12.2026;VERGİ TAHSİLATI;-19250', '08.12.2026;VERGİ TAHSİLATI;-8950'],
    0,
    [],
  ],
  [
    'withheld tax as a month’s income tax',
    [WITHHELD],
    [`${DAY};VERGİ TAHSİLATI GELİR VERGİSİ 10/2026;-7615,90`],
    0,
    [],
  ],
  [
    'a correction with its surcharge, and a tax before its return was typed in',
    [
      ['kdv1', '2026-10', '2026-11-25', 18_240.35],
      ['kdv1', '2026-10', '2026-12-05', 20_240.35],
    ],
    [`${DAY};VERGİ TAHSİLATI;-18240,35`, '05.12.2026;VERGİ TAHSİLATI;-2012,33'],
    0,
    [],
  ],
  [
    'a month on its last day, rounded up to more than the next one’s tax',
    [
      ['kdv1', '2026-01', '2026-02-23', 9_450.55],
      ['kdv1', '2026-02', '2026-03-24', 10_125.62],
    ],
    ['02.03.2026;DİJİTAL VERGİ DAİRESİ ÖDEME;-10200', '27.03.2026;DİJİTAL VERGİ DAİRESİ ÖDEME;-10900'],
    0,
    [],
  ],
  [
    'two debts each month, of which a later one is as much as the earlier tax with its surcharge',
    [
      ['muhtasar', '2026-09', '2026-10-21', 12_144.94],
      ['muhtasar', '2026-10', '2026-11-20', 13_362.28],
    ],
    [
      '26.10.2026;BORNOVA VD;-11294,79',
      '26.10.2026;BORNOVA VD;-850,15',
      '26.11.2026;BORNOVA VD;-12426,92',
      '26.11.2026;BORNOVA VD;-935,36',
    ],
    0,
    [],
  ],
  [
    'half of a tax that is about as much as another one',
    [
      ['kdv1', '2026-10', '2026-11-20', 29_994.93],
      ['muhtasar', '2026-10', '2026-11-20', 14_963.57],
    ],
    [
      `${DAY};VERGİ TAHSİLATI;-15000`,
      `${DAY};VERGİ TAHSİLATI;-15903,27`,
      '30.11.2026;VERGİ TAHSİLATI;-15785,93',
    ],
    0,
    [],
  ],
  [
    'two taxes, with all stamp duties in one sum',
    BOTH,
    [`${DAY};VERGİ TAHSİLATI;-18240,35`, `${DAY};VERGİ TAHSİLATI;-7000`, `${DAY};VERGİ TAHSİLATI;-2346,60`],
    0,
    [],
  ],
  [
    'a tax that came back and was sent anew',
    [VAT],
    [
      `${DAY};VERGİ TAHSİLATI;-18240,35`,
      '25.11.2026;VERGİ TAHSİLATI İPTAL;18240,35',
      '26.11.2026;VERGİ TAHSİLATI;-18240,35',
    ],
    0,
    [],
  ],
  [
    'provisional tax with the stamp duties of its statements, without a word of them',
    [PROVISIONAL],
    ['17.11.2026;İNTERNET BANKACILIĞI ÖDEME;-13430,87'],
    0,
    [],
  ],
  ['provisional tax by its short name', [PROVISIONAL], ['17.11.2026;GEÇİCİ KV 3.DÖNEM;-13430,87'], 0, []],
  [
    'withheld tax with the wages’ stamp duty, without a word of them',
    [WITHHELD],
    [`${DAY};İNTERNET BANKACILIĞI ÖDEME;-8955,60`],
    0,
    [],
  ],
  [
    'the same by its name with the duty of a VAT return without a tax',
    [['kdv1', '2026-10', '2026-11-20', 0], WITHHELD],
    [`${DAY};MUHTASAR ÖDEMESİ;-9900,60`],
    0,
    [],
  ],
  [
    'on its last day what was noted some days later',
    [VAT],
    ['30.11.2026;KDV ÖDEMESİ;-19031,35'],
    0,
    [],
    [['Ekim KDV', '2026-12-09', 18_240.35]],
  ],
  [
    'a forgotten month with its surcharge beside the next one, without a word of them',
    [VAT, ['kdv1', '2026-11', '2026-12-22', 20_000.4]],
    ['28.12.2026;İNTERNET BANKACILIĞI ÖDEME;-40452,65'],
    0,
    [],
    [],
    '2027-01-04',
  ],
  [
    'a tax some days late in a year whose stamp duty isn’t known yet',
    [['kdv1', '2026-12', '2027-01-22', 18_240.35]],
    ['01.02.2027;VERGİ TAHSİLATI;-19302,14'],
    0,
    [],
    [],
    '2027-02-10',
  ],
  [
    'all debts of a day without a word of them',
    BOTH,
    ['18240,35', '791', '7000', '615,90', '939,70'].map((sum) => `${DAY};İNTERNET BANKACILIĞI ÖDEME;-${sum}`),
    0,
    [],
  ],
  [
    'a tax a week late with its surcharge, without a word of it',
    [VAT],
    ['07.12.2026;İNTERNET BANKACILIĞI ÖDEME;-19195,65'],
    0,
    [],
  ],
  [
    'two late taxes in one sum with their surcharges, without a word of it',
    BOTH,
    ['07.12.2026;İNTERNET BANKACILIĞI ÖDEME;-27867,32'],
    0,
    [],
  ],
  [
    'withheld tax a week late with the wages’ stamp duty and the surcharge',
    [WITHHELD],
    ['03.12.2026;VERGİ TAHSİLATI;-9032,91'],
    0,
    [],
  ],
  [
    'the same in two parts, of which the second is late',
    [WITHHELD],
    [`${DAY};VERGİ TAHSİLATI;-4000`, '03.12.2026;VERGİ TAHSİLATI;-4998,87'],
    0,
    [],
  ],
  ['the same in one sum with a VAT that is in time', BOTH, ['30.11.2026;VERGİ TAHSİLATI;-28031,12'], 0, []],
  [
    'other payments without a word of what they were for',
    [VAT],
    ['1203,17', '8800,91', '3127,60', '12000', '5310,55'].map(
      (sum) => `${DAY};İNTERNET BANKACILIĞI ÖDEME;-${sum}`,
    ),
    18_240.35,
    ['ödendi mi'],
  ],
  [
    'taxes that may have been sent to the accountant with his fee',
    [...BOTH, ['kdv1', '2026-09', '2026-10-20', 17_110.2]],
    ['28.10.2026;VERGİ TAHSİLATI;-17110,20', `${DAY};EFT KALEM MALİ MÜŞAVİRLİK;-32386,95`],
    25_856.25,
    ['ödendi mi', 'ödendi mi'],
  ],
  ['all taxes sent to the accountant', BOTH, [`${DAY};EFT KALEM MALİ MÜŞAVİRLİK;-27586,95`], 0, []],
  [
    'taxes and premium sent to the accountant in one sum that says so',
    BOTH,
    [`${DAY};EFT MUSTAFA DEMİR SMMM VERGİ SGK;-81853,35`],
    0,
    [],
  ],
  [
    'taxes sent to the accountant in one sum with his fee, which it names',
    BOTH,
    [`${DAY};EFT MUSTAFA DEMİR SMMM VERGİ VE MUHASEBE ÜCRETİ;-33586,95`],
    0,
    [],
  ],
  [
    'the same, with the taxes between his name and the fee',
    BOTH,
    [`${DAY};EFT MUSTAFA DEMİR SMMM KDV, MUHTASAR, ÜCRET;-33586,95`],
    0,
    [],
  ],
  [
    'the same without a word of it, as premiums are alike',
    BOTH,
    ['02.11.2026;SGK TAHSİLATI;-54100', `${DAY};EFT MUSTAFA DEMİR SMMM;-81853,35`],
    0,
    [],
  ],
  [
    'withheld tax and premium sent to the accountant, and no VAT',
    BOTH,
    ['02.11.2026;SGK TAHSİLATI;-54100', `${DAY};EFT MUSTAFA DEMİR SMMM VERGİ SGK;-62822`],
    18_240.35,
    ['ödendi mi'],
  ],
  [
    'withheld tax in time that is as much as last month’s late',
    [
      ['muhtasar', '2026-09', '2026-10-20', 7_500.1],
      ['muhtasar', '2026-10', '2026-11-20', 7_615.9],
    ],
    ['26.10.2026;VERGİ TAHSİLATI;-8800', `${DAY};VERGİ TAHSİLATI;-8717,30`],
    0,
    [],
  ],
  [
    'withheld tax some weeks late, just before the next return was filed',
    [WITHHELD, ['muhtasar', '2026-11', '2026-12-24', 7_580.3]],
    ['22.12.2026;VERGİ TAHSİLATI;-9199,80'],
    7_580.3,
    ['ödenmemiş'],
    [],
    '2027-01-04',
  ],
  [
    'a slip of 19.031,35 rounded up to a hundred liras without a word of it',
    [VAT],
    [`${DAY};İNTERNET BANKACILIĞI ÖDEME;-19100`],
    0,
    [],
  ],
  [
    'a VAT some weeks late by its name alone, and none of the month before',
    [
      ['kdv1', '2026-07', '2026-08-20', 16_100.2],
      ['kdv1', '2026-08', '2026-09-20', 18_000.1],
      ['kdv1', '2026-09', '2026-10-20', 17_500.3],
    ],
    ['28.08.2026;KDV ÖDEMESİ;-16891,20', '12.11.2026;KDV ÖDEMESİ;-18615,06'],
    18_000.1,
    ['ödenmemiş'],
  ],
  [
    'withheld tax each month by its name alone but for one',
    [
      ['muhtasar', '2026-08', '2026-09-20', 7_580.3],
      ['muhtasar', '2026-09', '2026-10-20', 7_500.1],
      WITHHELD,
    ],
    ['28.09.2026;MUHTASAR ÖDEMESİ;-8850,40', `${DAY};MUHTASAR ÖDEMESİ;-8890,10`],
    7_500.1,
    ['ödenmemiş'],
  ],
  [
    'a tax with its stamp duty twice',
    [VAT],
    [`${DAY};VERGİ TAHSİLATI;-19031,35`, '25.11.2026;VERGİ TAHSİLATI;-19031,35'],
    0,
    ['fazla'],
  ],
  [
    'a tax twice without a word of it',
    [VAT],
    [`${DAY};İNTERNET BANKACILIĞI ÖDEME;-19031,35`, '25.11.2026;İNTERNET BANKACILIĞI ÖDEME;-19031,35'],
    0,
    ['fazla'],
  ],
  [
    'the rest of a tax with the stamp duty of its correction, which the new year has raised, and its surcharge',
    [
      ['kdv1', '2026-11', '2026-12-18', 16_120.57],
      ['kdv1', '2026-11', '2027-01-18', 19_120.57],
    ],
    ['28.12.2026;VERGİ TAHSİLATI;-16911,57', '18.01.2027;VERGİ TAHSİLATI KDV 11/2026;-4088,80'],
    0,
    [],
    [],
    '2027-02-01',
  ],
  [
    'withheld taxes with the wages’ stamp duty, of which two months were paid late in one sum',
    [
      ['muhtasar', '2026-09', '2026-10-23', 10_566.98],
      ['muhtasar', '2026-10', '2026-11-23', 10_209.79],
      ['muhtasar', '2026-11', '2026-12-23', 10_999.17],
    ],
    ['01.11.2026;MUHTASAR ÖDEMESİ;-11676,18', '03.01.2027;MUHTASAR ÖDEMESİ;-23830,85'],
    0,
    [],
    [],
    '2027-02-01',
  ],
  [
    'what each of two corrections has added, with its stamp duty and surcharge',
    [
      ['kdv1', '2026-11', '2026-12-18', 16_120.57],
      ['kdv1', '2026-11', '2027-01-14', 18_220.57],
      ['kdv1', '2026-11', '2027-01-21', 19_120.57],
    ],
    [
      '28.12.2026;VERGİ TAHSİLATI;-16911,57',
      '14.01.2027;VERGİ TAHSİLATI;-3155,13',
      '21.01.2027;VERGİ TAHSİLATI;-1937,74',
    ],
    0,
    [],
    [],
    '2027-02-01',
  ],
  [
    'the rest of a corrected tax, late by way of the accountant, after two taxes in one sum',
    [
      ['kdv1', '2026-11', '2026-12-18', 16_120.57],
      ['muhtasar', '2026-11', '2026-12-18', 6_204.4],
      ['kdv1', '2026-11', '2027-01-14', 18_520.57],
    ],
    ['28.12.2026;VERGİ TAHSİLATI;-24055,67', '14.01.2027;EFT ÇINAR MALİ MÜŞAVİRLİK LTD;-3461,42'],
    0,
    [],
    [],
    '2027-02-01',
  ],
  [
    'a tax less what the correction of an earlier one has lowered',
    [['kdv1', '2026-09', '2026-10-20', 20_000.37], ['kdv1', '2026-09', '2026-11-05', 17_000.37], VAT],
    ['27.10.2026;VERGİ TAHSİLATI;-20000,37', `${DAY};VERGİ TAHSİLATI;-15240,35`],
    3_000,
    ['fazla', 'ödendi mi'],
  ],
  [
    'a tax twice, with which the next one may have been offset',
    [['kdv1', '2026-09', '2026-10-20', 20_000.37], VAT],
    ['27.10.2026;VERGİ TAHSİLATI;-20791,37', '28.10.2026;VERGİ TAHSİLATI;-20791,37'],
    18_240.35,
    ['fazla', 'ödendi mi'],
  ],
  [
    'payments that name the tax office or a bank’s menu, not the tax',
    [...BOTH, ['kdv1', '2026-09', '2026-10-20', 17_110.2], ['muhtasar', '2026-09', '2026-10-20', 6_212.4]],
    [
      '26.10.2026;ELMADAĞ MALMÜDÜRLÜĞÜ;-6212,40',
      '28.10.2026;MTV/VERGİ/CEZA ÖDEMESİ;-17110,20',
      `${DAY};ANADOLU KURUMLAR VD ÖDEME;-18240,35`,
      `${DAY};BÜYÜK MÜKELLEFLER VD BAŞKANLIĞI;-7615,90`,
    ],
    0,
    [],
  ],
  [
    'two taxes late in one sum with their surcharges, once those of the next month are filed',
    [['kdv1', '2026-09', '2026-10-20', 18_000.1], ['muhtasar', '2026-09', '2026-10-20', 7_500.2], ...BOTH],
    ['20.11.2026;VERGİ TAHSİLATI;-28024,27', `${DAY};VERGİ TAHSİLATI;-25856,25`],
    0,
    [],
  ],
  [
    'a late tax, its stamp duty and their surcharge as three debts',
    [['kdv1', '2026-09', '2026-10-20', 18_000.1]],
    ['18000,10', '791', '533,04'].map((sum) => `20.11.2026;VERGİ TAHSİLATI;-${sum}`),
    0,
    [],
  ],
  [
    'the same through a bank that tells nothing of them',
    [['kdv1', '2026-09', '2026-10-20', 18_000.1]],
    ['18000,10', '791', '533,04'].map((sum) => `20.11.2026;İNTERNET BANKACILIĞI ÖDEME;-${sum}`),
    0,
    [],
  ],
  [
    'a year’s income tax at once',
    [['diger', '2025', '2026-03-16', 23_750.4]],
    ['31.03.2026;VERGİ TAHSİLATI;-23750,40'],
    0,
    [],
  ],
  [
    'an instalment of a deferred tax that it doesn’t name',
    [['kdv1', '2026-09', '2026-10-20', 17_110.2], VAT],
    ['20.11.2026;VERGİ TAHSİLATI TECİL;-5900,40', `${DAY};VERGİ TAHSİLATI;-18240,35`],
    17_110.2,
    ['ödendi mi'],
  ],
  ['something for the tax office', [VAT], [`${DAY};VERGİ TAHSİLATI;-30000`], 18_240.35, ['ödendi mi']],
  [
    'what a bank withholds from interest',
    [WITHHELD],
    [`${DAY};MEVDUAT FAİZİ STOPAJI;-7000`],
    7_615.9,
    ['ödendi mi'],
  ],
  [
    'VAT, and no provisional tax',
    [VAT, PROVISIONAL],
    [`${DAY};KDV 10/2026;-18240,35`],
    12_345.67,
    ['ödenmemiş'],
  ],
  [
    'what is recorded on another day',
    [VAT],
    [`${DAY};VERGİ TAHSİLATI KDV 10/2026;-18240,35`],
    0,
    [],
    [['Ekim KDV', '2026-11-30', 18_240.35]],
  ],
  [
    'what is recorded once twice',
    [VAT],
    [`${DAY};VERGİ TAHSİLATI KDV 10/2026;-18240,35`, '27.11.2026;VERGİ TAHSİLATI KDV 10/2026;-18240,35'],
    0,
    ['fazla'],
    [['Ekim KDV', '2026-11-24', 18_240.35]],
  ],
  [
    'what a correction has added with its surcharge and the next month’s tax in one sum, by that one’s name',
    [VAT, ['kdv1', '2026-10', '2026-12-05', 20_240.35], ['kdv1', '2026-11', '2026-12-24', 16_120.57]],
    [`${DAY};VERGİ TAHSİLATI;-19031,35`, '28.12.2026;KDV TAHSİLATI 11/2026;-18980,64'],
    0,
    [],
    [],
    '2027-01-04',
  ],
  [
    'two taxes in one sum, of which a correction has lowered one since',
    [...BOTH, ['kdv1', '2026-10', '2026-12-05', 9_120.35]],
    [`${DAY};VERGİ TAHSİLATI;-25856,25`],
    0,
    ['fazla'],
  ],
  [
    'taxes with their stamp duties, and not that of a VAT return between them without a tax',
    [
      ['kdv1', '2026-09', '2026-10-20', 5_000.3],
      ['kdv1', '2026-10', '2026-11-20', 0],
      ['kdv1', '2026-11', '2026-12-20', 4_000.2],
    ],
    ['28.10.2026;VERGİ TAHSİLATI;-5791,30', '28.12.2026;VERGİ TAHSİLATI;-4791,20'],
    791,
    ['ödenmemiş'],
    [],
    '2027-01-04',
  ],
  [
    'a tax with the stamp duty of a VAT return that had nothing to pay',
    [
      ['kdv1', '2026-10', '2026-11-20', 0],
      ['muhtasar', '2026-10', '2026-11-20', 3_000],
    ],
    [`${DAY};VERGİ TAHSİLATI;-4730,70`],
    0,
    [],
  ],
  [
    'nothing of what is recorded before the returns, and rounded up',
    BOTH,
    [],
    0,
    [],
    [
      ['Vergi ödemesi', '2026-11-18', 18_240.35],
      ['VERGİ TAHSİLATI', '2026-11-18', 8_556],
    ],
  ],
  [
    'nothing of what is recorded as two debts',
    [WITHHELD],
    [],
    0,
    [],
    [
      ['Ekim gelir vergisi stopajı', '2026-11-24', 7_000],
      ['1047 DAMGA VERGİSİ', '2026-11-24', 615.9],
    ],
  ],
])('a statement that shows %s', async (_, filed, moved, open, alerts, recorded = [], today = TODAY) => {
  // The office has to agree with the calendar on both days, hence open twice. A rest is counted
  // without stamp duty, but a VAT return of 0 can leave its own 791 open when its neighbours were
  // paid with theirs. An excess never makes open negative: 18.240,35 paid for a tax since lowered
  // to 17.940,35 gives 0 and fazla. With an accountant, 33.586,95 is 27.586,95 and 6.000 more, and
  // settles both taxes because the line names the fee; 32.386,95 without such a word only leads to
  // questions.
  expect(await toldOf(filed, moved, recorded, today)).toEqual({ open, inOffice: [open, open], alerts });
});
