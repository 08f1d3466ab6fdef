/*
 * Exercises the tax calendar end to end: a test core with seeded data is driven through the calls
 * a signed-in user makes, and the answers, the stored rows and the open alerts are compared with
 * fixed expectations. Most cases first create companies, returns and payments, move the clock
 * where the day matters, and then read the calendar, the cash plan, the home figures or the
 * office's work list. Alerts exist only after a scan, so each look at them runs the scan for a
 * given day and then lists what is still unresolved under 'vade'. Amounts ending in Minor are
 * hundredths of a lira, and the expected figures follow from the sums declared and paid in the
 * case itself. Order matters throughout: a status change needs the current version of its record,
 * and a payment counts as made only once it is set to 'gerceklesti'.
 */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import type { DeclarationKind } from '#shared/beyanname/kinds.ts';
import { type CompanyType, NEW_COMPANY } from '#shared/sirket/companies/company-types.ts';
import { saveWithHistory, systemContext } from '../../db/history/save.ts';
import { declarations } from '../../db/schema/index.ts';
import { listCashflowItems } from '../../db/stores/nakit/cashflow-items.ts';
import { listCompanies } from '../../db/stores/sirket/companies.ts';
import { taxRecords } from '../../db/stores/takvim/filed-taxes.ts';
import { loweredTaxPayments } from '../../db/stores/takvim/planned-taxes.ts';
import { insertTaxCalendarRows, taxDeadlinesBetween } from '../../db/stores/takvim/tax-calendar.ts';
import { listUnresolvedAlerts } from '../../testing/open-alerts.ts';
import { testCore, testFolder } from '../../testing/test-core.ts';
import { pickLines } from '../../testing/test-picked-file.ts';
import { scanTaxCalendarAlerts } from './alerts.ts';
import { sharedDeadlines } from './deadlines.ts';
import { storeCalendarRows } from './gib.ts';

/**
 * The day most cases start from. December 2025 is then declared but not yet due, so its returns of
 * January 2026 are the nearest deadlines that the cases file, plan and pay.
 */
const NOW = '2026-01-05T09:00:00.000Z';

/**
 * Gives each case a database of its own with the owner signed in and one LTD company, Ada. The
 * answers play the tax authority's replies: an object becomes a JSON body and a number a bare HTTP
 * status.
 */
async function office(answers: (object | number)[] = []) {
  let asked = 0;
  // Replies are handed out in the order of asking and start again after the last one. With two
  // answers the third request gets the first answer again, so a single answer serves each window
  // of a download.
  const fetchImpl = async () => {
    const answer = answers[asked++ % answers.length];
    return typeof answer === 'number' ? new Response('', { status: answer }) : Response.json(answer);
  };
  // Without answers the network is off. That keeps the fetch stub out of play, whose index modulo
  // an empty list would be NaN and find no answer.
  const core = await testCore({
    now: NOW,
    seeded: true,
    platform: { networkEnabled: answers.length > 0, fetchImpl },
  });
  const owner = await core.signedIn('sahip');
  const { id: companyId } = await owner.call('companies.create', {
    code: 'ADA',
    name: 'Ada',
    companyType: 'LTD',
  });
  // The context is built once with NOW and doesn't follow a later core.setNow. Scans are therefore
  // always handed their day as an argument, while the calls of a signed-in user go by the core's
  // clock.
  return { core, owner, companyId, repo: systemContext(core.database.db, NOW) };
}

/**
 * The doubled and trailing spaces in the title are deliberate: the calendar must show “ÖTV Beyanı”
 * with single spaces. Title and day are the same for the entries, so only the description can keep
 * two of them apart.
 */
const excise = (description: string, stopdate = '2026-01-15T00:00:00') => ({
  title: 'ÖTV  Beyanı ',
  stopdate,
  description,
});
/**
 * Of these four entries two may be stored. The one of 2027 and the one without a date are dropped,
 * and the bold tags around the second description have to be gone when it is read back.
 */
const JANUARY = {
  resultContainer: [
    excise('Kolalı gazoz'),
    excise('<b>Tütün</b>'),
    excise('Sonraki yıl', '2027-01-15T00:00:00'),
    { title: 'Tarihsiz' },
  ],
};

// Each row gives the replies, the status expected of the first download and the number of rows it
// adds. When the second window fails, the status is 'hata' but the two rows of the first window
// stay stored.
test.each([
  ['the network off', [], 'kapali', 0],
  ['error objects', [{ status: 500 }], 'hata', 0],
  ['a second window that fails', [JANUARY, 503], 'hata', 2],
  ['obligations that differ in their description only', [JANUARY], 'guncellendi', 2],
])('a download with %s', async (_, answers, status, added) => {
  const { owner } = await office(answers);
  expect(await owner.call('uyum.takvimGuncelle', {})).toMatchObject({ status, added });
  // The same download again adds nothing. Only 'guncellendi' turns into 'guncel'; 'kapali' and
  // 'hata' don't contain that word, so replace leaves them as they are and the failure is reported
  // a second time.
  expect(await owner.call('uyum.takvimGuncelle', {})).toMatchObject({
    status: status.replace('guncellendi', 'guncel'),
    added: 0,
  });
  const { items } = await owner.call('uyum.takvim', { taxType: 'GİB Vergi Takvimi' });
  // The slice serves all cases with one expectation: with 0 rows added it is empty, with 2 it
  // holds both. Both sides are in sorted order, so the order of storing doesn't matter.
  expect(items.map(({ title, note }) => `${title}: ${note}`).sort()).toEqual(
    ['ÖTV Beyanı: Kolalı gazoz', 'ÖTV Beyanı: Tütün'].slice(0, added),
  );
});

// Follows one company through filing, planning, cancelling and planning again, and then looks at
// the same rows as another company and as a user without access.
test("a company's calendar shows its own taxes, what it has filed and what it has planned", async () => {
  const { core, owner, companyId, repo } = await office();
  // The two returns are written straight to the table, as totals in JSON text. One covers a whole
  // quarter of monthly rows, the other has empty totals and so names no amount to pay.
  for (const [kind, periodLabel, totalsJson] of [
    ['muhtasar', '2026-Q1', '{"odenecekMinor":987654}'],
    ['gecici', '2025-Q4', '{}'],
  ] as const)
    saveWithHistory(
      declarations,
      { companyId, kind, periodLabel, status: 'verildi', source: 'elle', totalsJson },
      repo,
    );
  const { items, taxTypes, suzgec } = await owner.call('uyum.takvim', { companyId });
  expect([taxTypes.includes('Gelir vergisi'), suzgec?.gizlenen]).toEqual([false, 2]);
  // The quarterly return marks all three months of its quarter as filed. The provisional return of
  // 2025-Q4 marks the row labelled '2025', because the year's last quarter bears the year as its
  // label.
  expect(items.filter(({ filed }) => filed.length).map(({ periodLabel }) => periodLabel)).toEqual([
    '2025',
    '2026-01',
    '2026-02',
    '2026-03',
  ]);
  // Mapping 0, null and undefined to an empty list leaves only real debts. The 9.876,54 of the
  // quarter must appear once, not once for each of the three months it covers.
  expect(items.flatMap(({ unplannedMinor }) => unplannedMinor || [])).toEqual([987_654]);

  const payment = {
    calendarId: items[0]?.id ?? '',
    companyId,
    dueDate: '2026-01-20',
    amountMinor: 123_456,
    currency: 'TRY',
  };
  const { id } = await owner.call('uyum.takvimPlanaEkle', payment);
  // The same payment a second time is refused. One company can have one standing plan for a
  // calendar row, or the cash plan would count the tax twice.
  await expect(owner.call('uyum.takvimPlanaEkle', payment)).rejects.toThrow('planında zaten var');
  const change = { companyId, id, reason: 'Yanlış tutar' };
  // Cancelling frees the row for a new plan. Version 1 is that of the freshly planned item; the
  // change raises it, which is why the attempt to reopen the item further down passes version 2.
  await owner.call('cashflowItems.setStatus', { ...change, version: 1, status: 'iptal' });
  await owner.call('periods.closeMonth', { companyId, month: '2025-12', reason: 'Ay kapandı' });
  // The month of the due date decides, not today's: December 2025 was closed a line earlier, so a
  // plan that falls into it is rejected with the code AY_KAPALI although the row itself is free
  // again.
  await expect(
    owner.call('uyum.takvimPlanaEkle', { ...payment, dueDate: '2025-12-31' }),
  ).rejects.toMatchObject({ code: 'AY_KAPALI' });
  await owner.call('uyum.takvimPlanaEkle', payment);
  // The cancelled plan can't come back once a new one has taken its place, since reopening it
  // would leave two plans for one row. The order counts here: the second plan has to stand before
  // this is tried.
  await expect(
    owner.call('cashflowItems.setStatus', { ...change, version: 2, status: 'bekliyor' }),
  ).rejects.toThrow('yeniden açılamaz');
  expect((await owner.call('uyum.takvim', {})).items[0]?.plans).toMatchObject([
    { companyName: 'Ada', amountMinor: 123_456 },
  ]);

  // Plans and filings belong to the company that made them. Bora sees the same deadlines, but
  // nothing of what Ada has filed or planned for them.
  const { id: other } = await owner.call('companies.create', { code: 'BORA', name: 'Bora' });
  const ofOther = await owner.call('uyum.takvim', { companyId: other });
  expect(ofOther.items.flatMap(({ filed, plans }) => [...filed, ...plans])).toEqual([]);

  // A user who isn't let into all companies gets the shared calendar without the plans and filings
  // of companies that he may not see, here without any.
  const stranger = await core.signedIn('finans', { allCompanies: false });
  expect(
    (await stranger.call('uyum.takvim', {})).items.flatMap(({ plans, filed }) => [...plans, ...filed]),
  ).toEqual([]);
});

// Rents alone make no business, whether the card has no activity code or the one given here. The
// same person is looked at before and after a first sale with VAT.
test.each([null, '68.20.02'])(
  'who lives of rents, with the code %s, has no days of provisional tax and VAT, and has them with a business',
  async (naceCode) => {
    const { owner } = await office();
    const { id: companyId } = await owner.call('companies.create', {
      code: 'ECE',
      name: 'Ece Su',
      companyType: 'SAHIS',
      bookType: 'isletme',
      naceCode,
    });
    const { id: periodId } = await owner.call('periods.create', { companyId, year: 2026, interimMonths: 12 });
    // Books an income of 9.000,00 on 3 January. The two uses differ in description and VAT alone:
    // the flat's rent bears none, the canteen's 1.800,00 is a fifth of the amount.
    const earn = (description: string, vatMinor: number) => {
      const row = {
        entryDate: '2026-01-03',
        documentNo: null,
        documentType: 'diger',
        kind: 'gelir',
      } as const;
      const money = { amountMinor: 900_000, vatRate: '0', vatMinor, withholdingMinor: 0, collected: true };
      return owner.call('defter.kayitEkle', {
        companyId,
        periodId,
        rows: [{ ...row, ...money, description }],
      });
    };
    // Returns two views that have to agree: which returns the calendar lists, and what the
    // overview says of the same taxes. “KDV Beyannamesi” is matched from the start of the title,
    // so that “2 No.lu KDV” isn't taken for it.
    const taxes = async () => {
      const { items } = await owner.call('uyum.takvim', { companyId });
      const { satirlar } = await owner.call('merkez.durum', { companyId });
      return [
        ['Geçici Vergi', 'KDV Beyannamesi', '2 No.lu KDV'].map((tax) =>
          items.some(({ title }) => title.startsWith(tax)),
        ),
        satirlar.flatMap(({ kod, uygunluk }) =>
          ['gecici', 'kdv', 'muhtasar'].includes(kod) ? uygunluk : [],
        ),
      ];
    };
    await earn('Daire kirası', 0);
    // The second VAT return stays in the calendar even for the landlord. For withholding the
    // overview lacks information, as nothing yet tells whether he employs anybody.
    expect(await taxes()).toEqual([
      [false, false, true],
      ['uygulanmaz', 'uygulanmaz', 'bilgi_eksik'],
    ]);
    // The first answer to a profile question is saved with version null. Each save gives back the
    // version that the next one has to send, otherwise the later change would not refer to the
    // stored answer.
    const answer = { companyId, soruKodu: 'calisan', cevap: 'hayir', version: null } as const;
    const { version } = await owner.call('merkez.profilKaydet', answer);
    expect((await taxes())[1]).toEqual(['uygulanmaz', 'uygulanmaz', 'profil_uygulanmaz']);
    await owner.call('merkez.profilKaydet', { ...answer, cevap: 'evet', version });
    expect((await taxes())[1]).toEqual(['uygulanmaz', 'uygulanmaz', 'uygulanir']);
    // The answer goes back to 'hayir' before the sale. Even so all three taxes apply afterwards:
    // with a business of his own the withholding return is expected whatever was answered.
    await owner.call('merkez.profilKaydet', { ...answer, version: version + 1 });
    await earn('Kantin', 180_000);
    expect(await taxes()).toEqual([
      [true, true, true],
      ['uygulanir', 'uygulanir', 'uygulanir'],
    ]);
  },
);

// Each row books one expense beside a rent and tells whether VAT days follow before anything is
// sold. Bought goods, rent with tax withheld and wages point to a business; a boiler or paint for
// the flat doesn't, even with the same VAT or the same kind of entry. The last row has a VAT
// credit carried over from December instead.
test.each([
  ['Mal alımı', { kind: 'emtia_alis', vatMinor: 180_000 }, {}, true],
  ['Dükkan kirası', { withholdingMinor: 180_000 }, {}, true],
  ['Kombi', { vatMinor: 180_000 }, {}, false],
  ['Boya alımı', { kind: 'emtia_alis', vatMinor: 180_000 }, {}, false],
  ['Çırak maaşı', { expenseCategory: 'personel' }, {}, true],
  ['Kombi', { vatMinor: 180_000 }, { devredenMinor: 180_000 }, true],
] as const)(
  'beside a flat that is let, “%s” with %j and a return of %j has days of VAT before the first sale: %s',
  async (description, spent, totals, expected) => {
    const { owner } = await office();
    const card = { code: 'ECE', name: 'Ece Su', companyType: 'SAHIS', bookType: 'isletme' } as const;
    const { id: companyId } = await owner.call('companies.create', card);
    const { id: periodId } = await owner.call('periods.create', { companyId, year: 2026, interimMonths: 12 });
    const row = {
      entryDate: '2026-01-03',
      documentNo: null,
      documentType: 'diger',
      collected: true,
    } as const;
    const money = { amountMinor: 900_000, vatRate: '0', vatMinor: 0, withholdingMinor: 0 };
    // The order of the spreads matters. The case's own fields come last and overwrite the
    // defaults, so a row that names no kind stays a 'gider' and one that names no VAT has none.
    const rows = [
      { ...row, ...money, kind: 'gelir' as const, description: 'Daire kirası' },
      { ...row, ...money, kind: 'gider' as const, description, ...spent },
    ];
    await owner.call('defter.kayitEkle', { companyId, periodId, rows });
    // A return for December is recorded in all six cases, in five of them without totals. That the
    // boiler alone still yields no VAT days shows that a recorded return isn't enough; the
    // 1.800,00 carried over is what makes the difference.
    const filed = { companyId, kind: 'kdv1', periodLabel: '2025-12', status: 'verildi' } as const;
    await owner.call('beyanname.kaydet', { ...filed, source: 'elle', totals });
    const { items } = await owner.call('uyum.takvim', { companyId });
    expect(items.some(({ title }) => title.startsWith('KDV Beyannamesi'))).toBe(expected);
  },
);

// A fiscal year from July 2025 to June 2026 has its return four months after June, not in April.
// The case checks the same day in the calendar, the alerts' list, the exported file and the work
// list.
test('the corporate return of a year from July is due in the fourth month after that year, and its work too', async () => {
  const { core, owner, companyId } = await office();
  const days = { year: 2025, interimMonths: 12, startDate: '2025-07-01', endDate: '2026-06-30' };
  await owner.call('periods.create', { companyId, ...days });
  const taxType = 'Kurumlar vergisi';
  const { items, suzgec } = await owner.call('uyum.takvim', { companyId, taxType, year: 2026 });
  // 31 October is a Saturday.
  expect(items.map(({ periodLabel, dueDate }) => [periodLabel, dueDate])).toEqual([['2025', '2026-11-02']]);
  // The filter's note has to name the moved day as well, in the written form of the date, so that
  // a reader sees why the usual day in April is absent.
  expect(suzgec?.aciklama).toContain('2025 için 02.11.2026');
  // Across all companies both days are listed: the shared one in April, and Ada's own, whose title
  // ends with her name. On 29 October the latter is four days off, so it is also among the rows
  // needing attention and carries her id.
  const all = await owner.call('uyum.takvim', { taxType, year: 2026, asOf: '2026-10-29' });
  expect(all.items.map(({ title, dueDate }) => [title.endsWith('(Ada)'), dueDate])).toEqual([
    [false, '2026-04-30'],
    [true, '2026-11-02'],
  ]);
  expect(all.attention.filter((row) => row.taxType === taxType)).toMatchObject([{ companyId }]);
  const file = join(testFolder(), 'takvim.ics');
  // Replaces the save dialog by a fixed path. It must be set before the export is called, since
  // the export asks for the file's place while it runs.
  core.deps.saveFile = async () => file;
  await owner.call('uyum.icsAktar', { kaynak: 'vergi-takvimi', taxType, year: 2026, hatirlatmaGun: null });
  // Lines of an iCalendar file are folded at a limited length with a line break and a space.
  // Without joining them again the company's name could be split in two and not be found.
  expect(readFileSync(file, 'utf8').replaceAll('\r\n ', '')).toContain('Şirket: Ada');

  const { id: clientId } = await owner.call('ofis.mukellefKaydet', {
    companyId,
    responsibleUserId: owner.user.id,
    reviewerUserId: owner.user.id,
  });
  // The work list offers candidates only for taxes on a client's record, so the client and the
  // obligation are created first. Candidate and opened work must both carry the moved day.
  await owner.call('ofis.yukumlulukKaydet', { companyId, clientId, taxType });
  const { candidates } = await owner.call('ofis.donemIsleri', { from: '2026-01-01', to: '2026-12-31' });
  const { items: works } = await owner.call('ofis.takvimdenIsOlustur', { items: candidates });
  expect([candidates, works].map(([first]) => first?.dueDate)).toEqual(['2026-11-02', '2026-11-02']);
});

// The company counts its provisional periods from July, while the return is labelled by calendar
// quarter. Its third period is January to March, hence '2026-Q1' and the due day in May.
test('the third provisional period of a year from July is January to March', async () => {
  const { core, owner, companyId } = await office();
  const days = { year: 2025, interimMonths: 12, startDate: '2025-07-01', endDate: '2026-06-30' };
  await owner.call('periods.create', { companyId, ...days });
  const day = '2026-05-18';
  core.setNow(`${day}T09:00:00.000Z`);
  const filed = { kind: 'gecici', periodLabel: '2026-Q1', status: 'verildi', filedAt: day } as const;
  await owner.call('beyanname.kaydet', { companyId, ...filed, totals: { odenecekMinor: 500_00 } });
  // The payment's title counts within the company's own year. It has to be matched to the return
  // of 2026-Q1; read as the third calendar quarter it would leave the 500,00 open.
  const title = 'Geçici vergi 3. dönem';
  const fields = { companyId, kind: 'odeme', source: 'vergi', title, dueDate: day } as const;
  const payment = await owner.call('cashflowItems.create', { ...fields, amountMinor: 500_00 });
  // Creating a payment doesn't pay it. The answer carries what the status change needs to find the
  // record, and only 'gerceklesti' with a settling day makes it count against the tax.
  const made = { ...payment, status: 'gerceklesti', settledOn: day, reason: null } as const;
  await owner.call('cashflowItems.setStatus', made);
  const { items } = await owner.call('uyum.takvim', { companyId, taxType: 'Geçici vergi', month: 5 });
  expect(items.map(({ unplannedMinor }) => unplannedMinor)).toEqual([0]);
});

// Ada's year ends in January, so her quarters end in January, April and so on. While she is the
// only company, a day of the calendar's own quarters concerns nobody and must raise no alert.
test('a company is warned of its own days, and of no day that is only the others’', async () => {
  const { owner, companyId, repo } = await office();
  const days = { year: 2025, interimMonths: 12, startDate: '2025-02-01', endDate: '2026-01-31' };
  await owner.call('periods.create', { companyId, ...days });
  // Scans for the day and returns the owners of the provisional alerts due on that same day. An id
  // means that the alert belongs to one company, null that it is shared.
  const taxesOn = (day: string) => {
    scanTaxCalendarAlerts(repo, day);
    return listUnresolvedAlerts(repo.db, ['vade'])
      .filter(({ dueDate, title }) => dueDate === day && title.includes('Geçici'))
      .map((alert) => alert.companyId);
  };
  // November to January, and the calendar's first quarter.
  expect([taxesOn('2026-03-17'), taxesOn('2026-05-18')]).toEqual([[companyId], []]);
  await owner.call('companies.create', { code: 'BORA', name: 'Bora', companyType: 'LTD' });
  // With Bora, whose year is the calendar year, the day in May gets a shared alert. Ada's next
  // quarter, February to April, is due in June and stays hers alone.
  expect([taxesOn('2026-05-18'), taxesOn('2026-06-17')]).toEqual([[null], [companyId]]);
  const { vergiTakvimi } = await owner.call('genelbakis.ozet', { companyId: 'all', asOf: '2026-06-17' });
  // The home figures for all companies must name whose day it is, and on the day itself count 0
  // days left.
  expect(vergiTakvimi.items.find(({ title }) => title.includes('Geçici'))).toMatchObject({
    title: expect.stringMatching(/\(Ada\)$/),
    daysLeft: 0,
  });
});

// The company's first period starts on 12 May 2026. Deadlines in May belong to April or earlier
// months and so can't be asked of it, although they lie after the founding day.
test('calendar, notices, plan and work list ask a new company for nothing from before it began', async () => {
  const { core, owner, companyId, repo } = await office();
  core.setNow('2026-05-15T09:00:00.000Z');
  const days = { year: 2026, interimMonths: 12, startDate: '2026-05-12', endDate: '2026-12-31' };
  await owner.call('periods.create', { companyId, ...days });
  // The first VAT row is May's, the month in which the company began, though it covers only part
  // of it. The note says since when, so that the missing months are explained.
  const { items, suzgec } = await owner.call('uyum.takvim', { companyId, year: 2026, taxType: 'KDV' });
  expect([items[0]?.periodLabel, suzgec?.aciklama]).toEqual([
    '2026-05',
    expect.stringContaining('12.05.2026 gününde başladı'),
  ]);
  scanTaxCalendarAlerts(repo, '2026-05-25');
  // Property tax is left out of the comparison by its title; apart from it no deadline near 25 May
  // may raise an alert for this company.
  expect(listUnresolvedAlerts(repo.db, ['vade']).filter(({ title }) => !title.includes('Emlak'))).toEqual([]);
  const plan = JSON.stringify(await owner.call('cashPlan.get', { companyId }));
  // The cash plan is searched as text: no line may speak of April, while May has to be there,
  // which also proves that the search looks at a plan with taxes in it.
  expect([plan.includes('Nisan 2026'), plan.includes('Mayıs 2026')]).toEqual([false, true]);
  const { id: clientId } = await owner.call('ofis.mukellefKaydet', { companyId });
  await owner.call('ofis.yukumlulukKaydet', { companyId, clientId, taxType: 'KDV' });
  const { candidates } = await owner.call('ofis.donemIsleri', { from: '2026-05-01', to: '2026-06-30' });
  // Of May and June only one VAT day is offered, that of May's return. The 28th of June is a
  // Sunday, so it falls on Monday the 29th.
  expect(candidates.map(({ dueDate }) => dueDate)).toEqual(['2026-06-29']);
});

// A row holds the card, its later change and the yearly rows expected in 2026 and 2027. Income tax
// appears twice a year because it is paid in two instalments. Who changes in July 2025 owes both
// yearly taxes for 2025, one for each half of that year; the simple method has neither provisional
// nor corporate tax.
test.each<[string, object, object | null, string[]]>([
  [
    'a sole trader who became a company in January',
    { companyType: 'SAHIS' },
    { companyType: 'LTD', companyTypeSince: '2026-01-01' },
    ['Gelir vergisi 2025', 'Gelir vergisi 2025', 'Geçici vergi 2025', 'Kurumlar vergisi 2026'],
  ],
  [
    'a sole trader who became a company in July',
    { companyType: 'SAHIS' },
    { companyType: 'LTD', companyTypeSince: '2025-07-01' },
    [
      'Gelir vergisi 2025',
      'Gelir vergisi 2025',
      'Geçici vergi 2025',
      'Kurumlar vergisi 2025',
      'Kurumlar vergisi 2026',
    ],
  ],
  [
    'the simple method',
    { companyType: 'SAHIS', bookType: 'basit_usul' },
    null,
    ['Gelir vergisi 2025', 'Gelir vergisi 2025', 'Gelir vergisi 2026', 'Gelir vergisi 2026'],
  ],
])('%s has the yearly taxes of each period', async (_, card, change, taxes) => {
  const { core, owner } = await office();
  core.setNow('2026-01-19T09:00:00.000Z');
  // The case's card is spread last and so wins over the defaults of a new company. The same fields
  // are sent again with the update, which has to state the whole card and not only what changed.
  const fields = { ...NEW_COMPANY, code: 'BORA', name: 'Bora', companyType: 'SAHIS', ...card } as const;
  const { id: companyId } = await owner.call('companies.create', fields);
  if (change) await owner.call('companies.update', { ...fields, ...change, id: companyId, version: 1 });
  // Keeps rows whose label is a bare year. Quarters and months drop out, except the last
  // provisional quarter, which is labelled by its year too.
  const calendar = async (year: number) =>
    (await owner.call('uyum.takvim', { companyId, year })).items.filter(
      ({ taxType, periodLabel }) =>
        /Gelir|Kurumlar|Geçici/.test(taxType) && /^\d{4}$/.test(periodLabel ?? ''),
    );
  const seen = [...(await calendar(2026)), ...(await calendar(2027))].map(
    ({ taxType, periodLabel }) => `${taxType} ${periodLabel}`,
  );
  // The last provisional quarter of 2026 falls due in 2027 and isn't part of what the cases tell
  // apart, so it is removed. toSorted copies the table's list, while sort may work in place on the
  // fresh result of filter.
  expect(seen.filter((tax) => tax !== 'Geçici vergi 2026').sort()).toEqual(taxes.toSorted());
});

// An association's dues bring no tax, its sales do, and it makes no difference whether the sale
// was written with VAT or without. Both rows book 1.000,00.
test.each([
  ['0.1', 100_00],
  ['0', 0],
])(
  'an association owes the taxes of what it sells, written with VAT of %s, until that business has a card of its own',
  async (vatRate, vatMinor) => {
    const { core, owner } = await office();
    core.setNow('2026-01-12T09:00:00.000Z');
    const card = { ...NEW_COMPANY, companyType: 'DERNEK', bookType: 'isletme' } as const;
    const { id: companyId } = await owner.call('companies.create', {
      ...card,
      code: 'KOY',
      name: 'Köy Derneği',
    });
    const { id: periodId } = await owner.call('periods.create', { companyId, year: 2026, interimMonths: 12 });
    const sell = (description: string, vatRate: string, vatMinor: number) =>
      owner.call('defter.kayitEkle', {
        companyId,
        periodId,
        rows: [
          {
            entryDate: '2026-01-09',
            documentNo: null,
            documentType: 'diger',
            kind: 'gelir',
            expenseCategory: null,
            counterparty: null,
            description,
            amountMinor: 1000_00,
            vatRate,
            vatMinor,
            withholdingMinor: 0,
            collected: true,
            collectedOn: null,
          },
        ],
        acceptDuplicates: false,
      });
    const taxes = async () => {
      const { items } = await owner.call('uyum.takvim', { companyId, year: 2026 });
      const { satirlar } = await owner.call('merkez.durum', { companyId });
      return [
        items.some(({ taxType }) => taxType === 'KDV'),
        items.some(({ taxType }) => taxType === 'Kurumlar vergisi'),
        satirlar.find(({ kod }) => kod === 'kdv')?.uygunluk,
      ];
    };
    // Dues alone come first, so that the later change can only stem from the sale. The calendar
    // and the overview are asked together and have to agree at each of the three steps.
    await sell('Aidat', '0', 0);
    expect(await taxes()).toEqual([false, false, 'uygulanmaz']);
    await sell('Çay ocağı', vatRate, vatMinor);
    expect(await taxes()).toEqual([true, false, 'uygulanir']);
    // The second card has the same company type, and its name begins with that of the association;
    // nothing else in this call ties the two together. From then on the sales no longer make the
    // association itself liable to VAT.
    await owner.call('companies.create', { ...card, code: 'CAY', name: 'Köy Derneği İktisadi İşletmesi' });
    expect(await taxes()).toEqual([false, false, 'uygulanmaz']);
  },
);

// One company is closed by its status, the other simply has a last period that ends in June. In
// December neither may be asked for anything of a period that began after its end.
test('who closes or gives up his business owes nothing of the periods that begin after it, on any screen', async () => {
  const { core, owner, companyId } = await office();
  const { id: trader } = await owner.call('companies.create', {
    code: 'BORA',
    name: 'Bora',
    companyType: 'SAHIS',
  });
  const half = { startDate: '2026-01-01', endDate: '2026-06-30', fiscalYearEnd: '2026-06-30' };
  await owner.call('periods.create', { companyId: trader, year: 2026, interimMonths: 6, ...half });
  core.setNow('2026-04-06T09:00:00.000Z');
  const closed = { id: companyId, version: 1, status: 'kapali', reason: 'Tasfiye' } as const;
  // Closed on 6 April: the month and the quarter that include this day are still owed, so VAT ends
  // with 2026-04 and provisional tax with the second quarter.
  await owner.call('companies.setStatus', closed);
  core.setNow('2026-12-24T09:00:00.000Z');
  // Takes the last row of the year for one tax, and whether the note speaks of a corporate return
  // for 2026, which it must not for either of them.
  const last = async (of: string, taxType: string) => {
    const { items, suzgec } = await owner.call('uyum.takvim', { companyId: of, taxType, year: 2026 });
    return [items.at(-1)?.periodLabel, suzgec?.aciklama.includes('Kurumlar vergisi 2026')];
  };
  expect(await last(companyId, 'KDV')).toEqual(['2026-04', false]);
  expect(await last(companyId, 'Geçici vergi')).toEqual(['2026-Ç2', false]);
  expect(await last(trader, 'Geçici vergi')).toEqual(['2026-Ç2', false]);
  // Home and cash plan are checked as well as the calendar, because each puts its own list
  // together. By 24 December both have to be free of tax days for these two.
  for (const id of [companyId, trader]) {
    const { vergiTakvimi } = await owner.call('genelbakis.ozet', { companyId: id });
    const { taxCalendarCount } = await owner.call('cashPlan.get', { companyId: id });
    expect([vergiTakvimi.items.length, taxCalendarCount]).toEqual([0, 0]);
  }
});

// The authority's entry and the program's own row describe the same return in different words.
// Both stay visible, but a plan, a filing and an alert must not double because of it.
test('a deadline that the authority lists as well is planned, filed and warned of once', async () => {
  const vat = {
    title: 'Katma Değer Vergisinin Beyan ve Ödemesi',
    taxType: 'Katma Değer Vergisi',
    periodDescription: 'Aralık 2025 Dönemi',
    stopdate: '2026-01-28T00:00:00',
  };
  const { owner, companyId, repo } = await office([{ resultContainer: [vat] }]);
  await owner.call('uyum.takvimGuncelle', {});
  saveWithHistory(
    declarations,
    {
      companyId,
      kind: 'kdv1',
      periodLabel: '2025-12',
      status: 'verildi',
      source: 'elle',
      totalsJson: '{}',
    },
    repo,
  );
  const rows = async () =>
    (await owner.call('uyum.takvim', {})).items.filter(({ dueDate }) => dueDate === '2026-01-28');
  const payment = { companyId, dueDate: '2026-01-28', amountMinor: 500_00, currency: 'TRY' };
  // The program's row comes first, the authority's second. The plan is made on the second and then
  // tried on the first, which shows that the two are treated as one obligation.
  const [own = '', listed = ''] = (await rows()).map(({ id }) => id);
  await owner.call('uyum.takvimPlanaEkle', { ...payment, calendarId: listed });
  await expect(owner.call('uyum.takvimPlanaEkle', { ...payment, calendarId: own })).rejects.toThrow(
    'planında zaten var',
  );
  // Both rows report the one plan and the one filing. The repeat is therefore harmless to read, as
  // long as nobody adds the rows up.
  expect((await rows()).map(({ plans, filed }) => [plans.length, filed.length])).toEqual([
    [1, 1],
    [1, 1],
  ]);
  scanTaxCalendarAlerts(repo, '2026-01-28');
  expect(
    listUnresolvedAlerts(repo.db, ['vade']).filter(({ dueDate }) => dueDate === '2026-01-28'),
  ).toHaveLength(1);
});

// Ada and Bora have the same two taxes. Ada's withholding is archived on 20 January, so January is
// the last month she owes it for, while Bora goes on.
test('a tax that a client no longer has is owed for its last month, and missed for none after it', async () => {
  const { core, owner, companyId, repo } = await office();
  const { id: other } = await owner.call('companies.create', {
    code: 'BORA',
    name: 'Bora',
    companyType: 'LTD',
  });
  const file = (company: string, ...months: string[]) =>
    Promise.all(
      months.map((periodLabel) => {
        const filed = { companyId: company, kind: 'muhtasar', periodLabel, status: 'verildi' } as const;
        return owner.call('beyanname.kaydet', { ...filed, totals: { odenecekMinor: 0 } });
      }),
    );
  for (const company of [companyId, other]) {
    const of = {
      companyId: company,
      clientId: (await owner.call('ofis.mukellefKaydet', { companyId: company })).id,
    };
    await owner.call('ofis.yukumlulukKaydet', { ...of, taxType: 'KDV' });
    const { id, version } = await owner.call('ofis.yukumlulukKaydet', { ...of, taxType: 'Muhtasar' });
    await file(company, '2025-11', '2025-12');
    // Only Ada, the first in the list, goes on to the archiving. The clock that she moves to 20
    // January stays there while Bora's records are made.
    if (company === other) continue;
    core.setNow('2026-01-20T09:00:00.000Z');
    const change = { companyId, target: 'yukumluluk', id, version, status: 'arsiv' } as const;
    await owner.call('ofis.durumDegistir', { ...change, reason: 'Son çalışanı ayrıldı' });
  }
  core.setNow('2026-02-20T09:00:00.000Z');
  await file(other, '2026-01');
  const ofStaff = ({ title }: { title: string }) => title.includes('Muhtasar');
  const home = await owner.call('genelbakis.ozet', {});
  // Bora has filed January and Ada hasn't, so the shared February deadline is still open, although
  // the tax is no longer on Ada's active record.
  expect(home.maturities.taxDeadlines.filter(ofStaff).map(({ settled }) => settled)).toEqual([false]);
  const { leftOut } = await owner.call('ofis.donemIsleri', {});
  // The work list opens no work for the archived tax by itself, but says that one last day without
  // work remains and which one it is.
  expect(leftOut.join()).toContain('(Ada) son döneminden işi açılmamış 1 son gün var; ilki 26.02.2026');
  await file(companyId, '2026-01');
  core.setNow('2026-03-30T09:00:00.000Z');
  // Now February is filed by Bora alone. Ada must not be told of it, since her withholding had
  // ended in January.
  await file(other, '2026-02');
  const missed = () => {
    scanTaxCalendarAlerts(repo, '2026-03-30');
    return listUnresolvedAlerts(repo.db, ['vade']).filter(ofStaff).length;
  };
  expect(missed()).toBe(0);
  // The company is no longer a client: the archive of its taxes tells nothing about it.
  const [{ client, obligations } = {}] = (await owner.call('ofis.portfoy', { companyId })).rows;
  // The remaining obligation is archived first and the client after it, each with the version just
  // read. Records that are missing fall back to an empty id and version 0.
  for (const [target, record] of [['yukumluluk', obligations?.[0]] as const, ['mukellef', client] as const]) {
    const { id = '', version = 0 } = record ?? {};
    const change = { companyId, target, id, version, status: 'arsiv' } as const;
    await owner.call('ofis.durumDegistir', { ...change, reason: 'Kendi izliyor' });
  }
  // The same February return is now told as missed. With the client himself archived, the earlier
  // end of the tax is no longer evidence that the company doesn't owe it.
  expect(missed()).toBe(1);
});

// There is no kind of its own for this return here: kind 'diger' fits many, so the note has to
// tell which tax it is. Only the row of the filed month may show it.
test('a stamp-duty return that is recorded under "Diğer" counts in the calendar', async () => {
  const { core, owner, companyId } = await office();
  core.setNow('2026-03-10T09:00:00.000Z');
  const totals = { odenecekMinor: 1_00 };
  const filed = { companyId, kind: 'diger', periodLabel: '2026-02', status: 'verildi', totals } as const;
  await owner.call('beyanname.kaydet', { ...filed, note: 'Damga vergisi beyannamesi' });
  const { items } = await owner.call('uyum.takvim', { companyId, taxType: 'Damga vergisi' });
  expect(items.flatMap((row) => (row.filed.length ? row.periodLabel : []))).toEqual(['2026-02']);
});

// Provisional returns are cumulative, so the calculated tax of the third quarter covers all three.
// The quarters ask for 10.000, 20.000 and 30.000, together 60.000 of the 100.000; the rest is what
// was withheld.
test('of several unpaid provisional quarters the annual return leaves those that it doesn’t take off beside withheld tax', async () => {
  const { core, owner, companyId } = await office();
  const { db } = core.database;
  core.setNow('2027-05-05T09:00:00.000Z');
  const filed = { companyId, status: 'verildi' } as const;
  // Of 100.000 lira 40.000 were withheld.
  for (const [quarter, hesaplananMinor, odenecekMinor] of [
    [1, 30_000_00, 10_000_00],
    [2, 60_000_00, 20_000_00],
    [3, 100_000_00, 30_000_00],
  ] as const) {
    const totals = { hesaplananMinor, odenecekMinor };
    await owner.call('beyanname.kaydet', {
      ...filed,
      kind: 'gecici',
      periodLabel: `2026-Q${quarter}`,
      totals,
    });
  }
  // These months hold the due days of the first three quarters. The rows are read once and reused,
  // while the state of each is worked out anew after each change of the annual return.
  const { deadlines } = taxDeadlinesBetween(db, '2026-05-01', '2026-12-31');
  const quarters = deadlines.filter(({ taxType }) => taxType === 'Geçici vergi');
  const owedBeside = async (odenecekMinor: number) => {
    const totals = { hesaplananMinor: 110_000_00, odenecekMinor };
    await owner.call('beyanname.kaydet', { ...filed, kind: 'kurumlar', periodLabel: '2026', totals });
    return quarters.map((row) => taxRecords(db, [row], [companyId]).stateOf(companyId, row).unplannedMinor);
  };
  const owed = [];
  // The annual tax is 110.000. To pay 70.000 means that 40.000 were taken off, just what was
  // withheld, so the quarters are asked for in the annual return and no longer alone. To pay
  // 50.000 means 20.000 more were taken off, which leaves the second quarter owed; at 40.000 it is
  // 30.000, at 10.000 all 60.000.
  for (const lira of [70_000, 50_000, 40_000, 10_000]) owed.push(await owedBeside(lira * 100));
  expect(owed).toEqual([
    [0, 0, 0],
    [0, 20_000_00, 0],
    // The first two make as much as the third: each is asked about alone, and none is left twice.
    [10_000_00, 20_000_00, 0],
    [10_000_00, 20_000_00, 30_000_00],
  ]);
});

// One quarter of 40.000 is unpaid when an annual return of 110.000 with 50.000 to pay arrives. It
// has taken off 60.000. If the quarter's return tells that 60.000 were withheld, nothing of the
// unpaid sum was taken off and it ends; if it doesn't tell, the 40.000 stay owed.
test.each([
  ['whose first quarters a former office declared', '2026-01-01', '2026-12-31', 3, true, 0],
  ['whose year begins in July', '2025-07-01', '2026-06-30', 1, true, 0],
  // Of the annual tax as much was taken off as was withheld, or as was withheld and unpaid.
  ['of whose quarter only the payable tax is recorded', '2026-01-01', '2026-12-31', 3, false, 40_000_00],
])(
  'unpaid provisional tax of a client %s ends with the annual return that tells it',
  async (_, startDate, endDate, quarter, tellsWithheld, left) => {
    const { core, owner, companyId } = await office();
    const { db } = core.database;
    core.setNow('2027-05-05T09:00:00.000Z');
    const year = Number(startDate.slice(0, 4));
    await owner.call('periods.create', { companyId, year, interimMonths: 12, startDate, endDate });
    // Calculated tax is always 60.000 above the tax to pay, for the quarter as for the year.
    // Without it the spread of false adds no field, so the quarter then records the payable amount
    // alone.
    const declare = (kind: 'gecici' | 'kurumlar', periodLabel: string, odenecekMinor: number) => {
      const isTold = kind === 'kurumlar' || tellsWithheld;
      const totals = { odenecekMinor, ...(isTold && { hesaplananMinor: odenecekMinor + 60_000_00 }) };
      return owner.call('beyanname.kaydet', { companyId, kind, periodLabel, status: 'verildi', totals });
    };
    await declare('gecici', `2026-Q${quarter}`, 40_000_00);
    const { deadlines } = taxDeadlinesBetween(db, '2026-05-01', '2026-12-31');
    // The window begins in May, so index 0 is the quarter due in May and index 2 the one due in
    // November. That fits the label for the year from July too, as its return is labelled
    // '2026-Q1'.
    const row = deadlines.filter(({ taxType }) => taxType === 'Geçici vergi')[quarter - 1];
    const owed = () => row && taxRecords(db, [row], [companyId]).stateOf(companyId, row).unplannedMinor;
    // Checked before the annual return is recorded, to show that the debt existed and that only
    // the annual return ends it.
    expect(owed()).toBe(40_000_00);
    await declare('kurumlar', String(year), 50_000_00);
    expect(owed()).toBe(left);
  },
);

// The annual return asks for its full 160.000, so the 60.000 of the last quarter are now part of
// it. What remains is the surcharge from the quarter's due day to 30 April. Over 2 months and 13
// days, 5.402,00 agrees with 3,7 percent a month, the days counted as thirtieths.
test('provisional tax that the annual return has left unpaid still bears a surcharge until then', async () => {
  const { core, owner, companyId } = await office();
  core.setNow('2027-05-05T09:00:00.000Z');
  for (const [kind, periodLabel, lira] of [
    ['gecici', '2026-Q4', 60_000],
    ['kurumlar', '2026', 160_000],
  ] as const) {
    const totals = { hesaplananMinor: lira * 100, odenecekMinor: lira * 100 };
    await owner.call('beyanname.kaydet', { companyId, kind, periodLabel, status: 'verildi', totals });
  }
  const { overpaid } = await owner.call('uyum.takvim', { companyId });
  expect(overpaid.join()).toContain('30.04.2027 gününe kadarki gecikme zammı (yaklaşık 5.402,00 ₺)');
});

// Without the calculated tax nothing tells how much was taken off, so both quarters stay owed, and
// the state only says whether each may be contained. 21.000 and 9.000 both fit into 31.000, only
// the smaller into 10.000 and neither into 4.000.
test.each([
  [31_000, [true, true]],
  [10_000, [false, true]],
  [4_000, [false, false]],
])(
  'an annual return of which only the %s to pay are known may have left no more unpaid',
  async (lira, may) => {
    const { core, owner, companyId } = await office();
    const { db } = core.database;
    core.setNow('2027-05-05T09:00:00.000Z');
    const declare = (kind: 'gecici' | 'kurumlar', periodLabel: string, toPay: number) =>
      owner.call('beyanname.kaydet', {
        companyId,
        kind,
        periodLabel,
        status: 'verildi',
        totals: { odenecekMinor: toPay * 100 },
      });
    await declare('gecici', '2026-Q3', 21_000);
    await declare('gecici', '2026-Q4', 9_000);
    await declare('kurumlar', '2026', lira);
    // The window from November to 1 March holds the days of the third and the fourth quarter, in
    // this order, which the expected pairs rely on.
    const { deadlines } = taxDeadlinesBetween(db, '2026-11-01', '2027-03-01');
    const quarters = deadlines.filter(({ taxType }) => taxType === 'Geçici vergi');
    const { stateOf } = taxRecords(db, quarters, [companyId]);
    const states = quarters.map((row) => stateOf(companyId, row));
    expect(states.map(({ unplannedMinor }) => unplannedMinor)).toEqual([21_000_00, 9_000_00]);
    expect(states.map(({ mayBeInAnnualTax }) => mayBeInAnnualTax)).toEqual(may);
  },
);

// Runs one tax through two ways of recording it: a return filed under 'diger' with a note, and a
// work item on which the office notes what it sent and paid.
test('a year’s income tax is owed in two halves, by the return under "Diğer" as by the office’s', async () => {
  const { core, owner } = await office();
  core.setNow('2026-03-25T09:00:00.000Z');
  const { db } = core.database;
  const found = taxDeadlinesBetween(db, '2026-03-01', '2026-08-01');
  const deadlines = found.deadlines.filter(({ taxType }) => taxType === 'Gelir vergisi');
  // Returns for each instalment what is still owed, whether it is settled and whether it has a
  // filing. The records are read anew at each call, so later changes are seen.
  const owedBy = (companyId: string) => {
    const { stateOf } = taxRecords(db, deadlines, [companyId]);
    return deadlines.map((row) => {
      const { unplannedMinor, isSettled, filing } = stateOf(companyId, row);
      return [unplannedMinor, isSettled, filing !== null];
    });
  };
  const shopOf = (code: string) =>
    owner.call('companies.create', { code, name: code, companyType: 'SAHIS', bookType: 'isletme' });
  const { id: byReturn } = await shopOf('BAKKAL');
  const declared = { companyId: byReturn, kind: 'diger', periodLabel: '2025', status: 'verildi' } as const;
  const totals = { odenecekMinor: 1_000_01 };
  await owner.call('beyanname.kaydet', { ...declared, note: 'Yıllık gelir vergisi beyannamesi', totals });
  // 1.000,01 can't be halved evenly. The first instalment takes the odd hundredth, 500,01 against
  // 500,00, and the filing is attached to the first one only.
  expect(owedBy(byReturn)).toEqual([
    [500_01, false, true],
    [500_00, false, false],
  ]);

  const both = { companyId: byReturn, source: 'vergi', title: 'Gelir vergisi', kind: 'odeme' } as const;
  const payment = { ...both, dueDate: '2026-03-31', amountMinor: 1_000_01 };
  const { id, version } = await owner.call('cashflowItems.create', payment);
  await owner.call('cashflowItems.setStatus', { companyId: byReturn, id, version, status: 'gerceklesti' });
  // A single payment of the whole year's tax in March pays the July instalment too, not just the
  // one whose due day it bears.
  expect(owedBy(byReturn).map(([owed]) => owed)).toEqual([0, 0]);
  // The July row is then looked at by itself. It has to be settled even so, which means the
  // payment must be weighed against the March instalment although that row isn't passed in.
  const july = found.deadlines.filter((row) => deadlines.includes(row) && row.dueDate > '2026-07-01');
  const { stateOf } = taxRecords(db, july, [byReturn]);
  expect(july.map((row) => stateOf(byReturn, row).isSettled)).toEqual([true]);
  const planned = { ...both, dueDate: '2026-07-31', amountMinor: 500_00 };
  const needless = await owner.call('cashflowItems.create', planned);
  const all = listCashflowItems(db, { companyIds: [byReturn] });
  // A payment planned for July although nothing is left to pay is lowered to 0. The map holds
  // changed amounts by payment id, so the payment already made doesn't appear in it.
  expect(loweredTaxPayments(db, all, () => '2026-03-25')).toEqual(new Map([[needless.id, 0]]));

  const { id: companyId } = await shopOf('MANAV');
  const { id: clientId } = await owner.call('ofis.mukellefKaydet', { companyId });
  await owner.call('ofis.yukumlulukKaydet', { companyId, clientId, taxType: 'Gelir vergisi' });
  const { candidates } = await owner.call('ofis.donemIsleri', {});
  const { items } = await owner.call('ofis.takvimdenIsOlustur', { items: candidates });
  const sent = { companyId, workItemId: items[0]?.id ?? '', sentOn: '2026-03-20', officialRef: 'T-1' };
  const paid = { state: 'odendi', paidOn: '2026-03-24', paidMinor: 500_00, evidenceRef: 'Dekont' } as const;
  // Here the accrual is the whole year's 1.000,00 and the payment one half. The first instalment
  // is settled and the second one is owed with the other 500,00.
  const written = await owner.call('ofis.beyanKaydet', { ...sent, ...paid, accrualMinor: 1_000_00 });
  expect(owedBy(companyId)).toEqual([
    [0, true, true],
    [500_00, false, false],
  ]);
  // Only the first instalment is written: how much the second one is, tells the return alone.
  const first = { ...sent, ...paid, accrualMinor: 500_00, id: written.id, version: written.version };
  // Sending the id and version of the written record changes it rather than adding another. With
  // an accrual of 500,00 the second instalment becomes null: unknown, which is not the same as
  // nothing to pay.
  await owner.call('ofis.beyanKaydet', first);
  expect(owedBy(companyId)[1]).toEqual([null, false, false]);
  await owner.call('beyanname.kaydet', { ...declared, companyId, note: 'Yıllık gelir vergisi', totals });
  expect(owedBy(companyId)[1]).toEqual([500_00, false, false]);
});

// Warns until the tax is both filed and paid. The alert is found by the id of the calendar row, so
// alerts of other taxes on the same day don't disturb the count.
test('a tax that every company has filed and paid isn’t warned of', async () => {
  const { owner, companyId, repo } = await office();
  const [vat] = (await owner.call('uyum.takvim', { companyId, taxType: 'KDV' })).items.filter(
    ({ dueDate }) => dueDate === '2026-01-28',
  );
  const alerts = () => {
    scanTaxCalendarAlerts(repo, '2026-01-24');
    return listUnresolvedAlerts(repo.db, ['vade']).filter(({ entityId }) => entityId === vat?.id).length;
  };
  expect(alerts()).toBe(1);
  const file = (odenecekMinor: number) =>
    owner.call('beyanname.kaydet', {
      companyId,
      kind: 'kdv1',
      periodLabel: '2025-12',
      status: 'verildi',
      source: 'elle',
      totals: { odenecekMinor },
    });
  await file(500_00);
  const payment = { companyId, calendarId: vat?.id ?? '', dueDate: '2026-01-28', currency: 'TRY' };
  const { id } = await owner.call('uyum.takvimPlanaEkle', { ...payment, amountMinor: 500_00 });
  // Filed and planned isn't enough: the payment hasn't been made yet, so the alert stays. It goes
  // with the status change that follows.
  expect(alerts()).toBe(1);
  const paid = { companyId, id, version: 1, status: 'gerceklesti', reason: 'Ödendi' } as const;
  await owner.call('cashflowItems.setStatus', paid);
  expect(alerts()).toBe(0);
  // A corrected return raises the tax to 800,00. With 500,00 paid the deadline opens again, so the
  // alert has to come back after it had been resolved.
  await file(800_00);
  expect(alerts()).toBe(1);
});

// Vehicle tax has no return that could tell that nothing is owed. A plan over 0 is how a company
// without vehicles says so, and it settles the day like a payment.
test('who has planned a tax without a return with nothing to pay isn’t warned of it', async () => {
  const { owner, companyId, repo } = await office();
  const { items } = await owner.call('uyum.takvim', { companyId, year: 2026 });
  const tax = items.find(({ title }) => title.startsWith('Motorlu taşıtlar'));
  const { calendarId = '', dueDate = '' } = tax ?? {};
  const alerts = () => {
    scanTaxCalendarAlerts(repo, dueDate);
    return listUnresolvedAlerts(repo.db, ['vade']).filter(({ entityId }) => entityId === calendarId).length;
  };
  expect(alerts()).toBe(1);
  const nothing = { companyId, calendarId, dueDate, amountMinor: 0, currency: 'TRY' };
  await owner.call('uyum.takvimPlanaEkle', nothing);
  expect(alerts()).toBe(0);
});

// The shared VAT alert stays while any company may still owe the return. Ada has filed hers, so
// all depends on the second company.
test('a client whose taxes are on record without VAT keeps no VAT day of the others open', async () => {
  const { owner, companyId, repo } = await office();
  const add = async (id: string, taxType: string) => {
    const { id: clientId } = await owner.call('ofis.mukellefKaydet', { companyId: id });
    await owner.call('ofis.yukumlulukKaydet', { companyId: id, clientId, taxType });
  };
  await add(companyId, 'KDV');
  const exempt = { code: 'ECE', name: 'Ece Su', companyType: 'SAHIS' } as const;
  const { id: exemptId } = await owner.call('companies.create', exempt);
  await owner.call('beyanname.kaydet', {
    companyId,
    kind: 'kdv1',
    periodLabel: '2025-12',
    status: 'verildi',
    totals: { odenecekMinor: 0 },
  });
  const isWarned = () => {
    scanTaxCalendarAlerts(repo, '2026-01-24');
    return listUnresolvedAlerts(repo.db, ['vade']).some(({ title }) => title.includes(': KDV Bey'));
  };
  expect(isWarned()).toBe(true);
  // As soon as a tax is on record for the second company, its record counts as complete. VAT isn't
  // on it, so it no longer keeps the day open; without any record, as before, it had to be assumed
  // liable.
  await add(exemptId, 'Muhtasar');
  expect(isWarned()).toBe(false);
});

// Both companies have their taxes on record, so alerts and plan can be exact. Of the many
// deadlines around the end of January only those that somebody here has may appear.
test('where the taxes of all clients are on record, nobody is warned of others, nor does his plan expect them', async () => {
  const { core, owner, companyId, repo } = await office();
  const landlord = { code: 'ECE', name: 'Ece Su', companyType: 'SAHIS' } as const;
  const { id: landlordId } = await owner.call('companies.create', landlord);
  for (const [id, taxTypes] of [
    [companyId, ['KDV', 'Muhtasar', 'SGK primi', 'Geçici vergi', 'Kurumlar vergisi']],
    [landlordId, ['Gelir vergisi']],
  ] as const) {
    const { id: clientId } = await owner.call('ofis.mukellefKaydet', { companyId: id });
    for (const taxType of taxTypes)
      await owner.call('ofis.yukumlulukKaydet', { companyId: id, clientId, taxType });
  }
  core.setNow('2026-01-26T09:00:00.000Z');
  scanTaxCalendarAlerts(repo, '2026-01-26');
  // Reduces an alert to its severity and the name between the colon and the middle dot of the
  // title, which drops the period and the number of days left.
  const warned = listUnresolvedAlerts(repo.db, ['vade']).map(({ severity, title }) => [
    severity,
    title.split(/[:·]/)[1]?.trim(),
  ]);
  // The two returns within the next two days are critical, the later payments only a warning.
  // Vehicle tax is there although it stands on nobody's record, since no return would show it.
  expect(warned.sort()).toEqual([
    ['kritik', 'KDV Beyannamesi ve ödemesi'],
    ['kritik', 'Muhtasar ve Prim Hizmet Beyannamesi ve vergi ödemesi'],
    ['uyari', 'Motorlu taşıtlar vergisi ödemesi'],
    ['uyari', 'SGK primlerinin ödenmesi'],
  ]);
  // The landlord's plan holds his income tax and the vehicle tax, and none of the taxes that are
  // on Ada's record alone.
  const planned = async () =>
    (await owner.call('cashPlan.get', { companyId: landlordId })).lines.map(({ label }) => label);
  const own = [expect.stringContaining('Motorlu taşıtlar'), expect.stringContaining('Yıllık Gelir')];
  expect(await planned()).toEqual(own);
  // What a return asks for is owed, whatever is on record.
  const rent = {
    companyId: landlordId,
    kind: 'muhtasar',
    periodLabel: '2025-12',
    status: 'verildi',
  } as const;
  await owner.call('beyanname.kaydet', { ...rent, totals: { odenecekMinor: 500_00 } });
  expect(await planned()).toEqual([expect.stringContaining('Muhtasar'), ...own]);
});

// The payment is noted only on the office's work item, never as a cash-flow item. Alerts, home and
// cash plan must take it from there.
test('what the office has sent and paid is settled for notices, home and the cash plan, too', async () => {
  const { core, owner, companyId, repo } = await office();
  core.setNow('2026-01-24T09:00:00.000Z');
  const { id: clientId } = await owner.call('ofis.mukellefKaydet', { companyId });
  await owner.call('ofis.yukumlulukKaydet', { companyId, clientId, taxType: 'KDV' });
  const { candidates } = await owner.call('ofis.donemIsleri', { to: '2026-01-31' });
  const { items } = await owner.call('ofis.takvimdenIsOlustur', { items: candidates });
  // Looks at the same VAT return in three places: is it alerted, does home call it settled, does
  // the plan still expect it. The lookbehind in the pattern skips the second VAT return, whose
  // title ends with the same words.
  const seen = async () => {
    scanTaxCalendarAlerts(repo, '2026-01-24');
    const { vergiTakvimi } = await owner.call('genelbakis.ozet', { companyId });
    const plan = JSON.stringify(await owner.call('cashPlan.get', { companyId }));
    return [
      listUnresolvedAlerts(repo.db, ['vade']).some(({ title }) => title.includes(': KDV')),
      vergiTakvimi.items.find(({ title }) => title.startsWith('KDV'))?.settled,
      /(?<!No\.lu )KDV Beyannamesi ve ödemesi · Aralık 2025/.test(plan),
    ];
  };
  expect(await seen()).toEqual([true, false, true]);
  const filing = { companyId, workItemId: items[0]?.id ?? '', sentOn: '2026-01-20', officialRef: 'T-1' };
  const paid = { paidOn: '2026-01-21', paidMinor: 500_00, evidenceRef: 'Dekont' };
  await owner.call('ofis.beyanKaydet', { ...filing, state: 'odendi', accrualMinor: 500_00, ...paid });
  expect(await seen()).toEqual([false, true, false]);
  const balance = { companyId, currency: 'TRY', totalMinor: 900_00 };
  // A balance of 20 January is older than the payment of the 21st, so the money is still in it and
  // the plan has to show the outflow again. The balance of the 22nd already lacks it, and the line
  // goes.
  for (const [balanceDate, isExpected] of [
    ['2026-01-20', true],
    ['2026-01-22', false],
  ] as const) {
    await owner.call('accountBalances.create', { ...balance, balanceDate });
    expect(await seen()).toEqual([false, true, isExpected]);
  }
  // It may wait for its check, but isn't late.
  core.setNow('2026-01-29T09:00:00.000Z');
  // A day after the deadline the work still stands in 'kontrolde'. As the return was sent in time
  // it has no phase and isn't counted as overdue; the figure comes as text.
  const { items: works, summary } = await owner.call('ofis.donemIsleri', {});
  const work = works.find(({ work: { id } }) => id === filing.workItemId);
  expect([work?.work.stage, work?.phase, summary.overdue.value]).toEqual(['kontrolde', null, '0']);
});

// Missed returns are judged by a company's own habit: Ada has filed monthly, Bora quarterly. Each
// company gets one alert, for its earliest missing return, with the number of later ones added.
test('a return that was missed is told until it is recorded', async () => {
  const { core, owner, companyId, repo } = await office();
  core.setNow('2026-06-30T09:00:00.000Z');
  const file = (periodLabel: string, of = companyId) =>
    owner.call('beyanname.kaydet', {
      companyId: of,
      kind: 'kdv1',
      periodLabel,
      status: 'verildi',
      totals: { odenecekMinor: 0 },
    });
  // Bora is created without a company type and files 2025-Q4 only. January and February are then
  // no returns of her own, and the first one she can miss is that of March.
  const { id: quarterly } = await owner.call('companies.create', { code: 'BORA', name: 'Bora' });
  for (const month of ['2025-10', '2025-11', '2025-12']) await file(month);
  await file('2025-Q4', quarterly);
  const told = (day: string) => {
    scanTaxCalendarAlerts(repo, day);
    return listUnresolvedAlerts(repo.db, ['vade'])
      .filter(({ title }) => title.includes('kayıtlı değil'))
      .map(({ title, severity }) => `${severity} ${title}`)
      .sort();
  };
  // Builds the pattern of the expected text. With later returns the alert speaks of this one and
  // the next ones, otherwise of this one alone, so a wrong count can't match.
  const missing = (company: string, month: string, later = 0) =>
    expect.stringMatching(
      new RegExp(
        `^kritik ${company}: KDV .*${month} 2026.*— ${later ? `bu ve sonraki ${later} beyanname` : 'beyannamesi'} kayıtlı`,
      ),
    );
  // 28 February 2026 is a Saturday, so January's VAT is due on Monday 2 March. On that day nothing
  // is missed yet; the day after it is.
  expect([told('2026-03-02'), told('2026-03-03')]).toEqual([[], [missing('Ada', 'Ocak')]]);
  expect(told('2026-04-29')).toEqual([missing('Ada', 'Ocak', 2), missing('Bora', 'Mart')]);
  await file('2026-01');
  // Recording January moves Ada's alert on to February with one later return instead of two.
  // Bora's is untouched.
  expect(told('2026-04-29')).toEqual([missing('Ada', 'Şubat', 1), missing('Bora', 'Mart')]);
  // Others file what falls due before a client comes to the office, and after he has left it.
  const left = await owner.call('ofis.mukellefKaydet', { companyId, endedOn: '2026-03-10' });
  await owner.call('ofis.mukellefKaydet', { companyId: quarterly, startedOn: '2026-04-29' });
  // Ada left on 10 March, before February's day, and Bora came on 29 April, after March's day.
  // What is missing falls outside both engagements, so nobody is told.
  expect(told('2026-04-29')).toEqual([]);
  const { id, version } = left;
  const away = { companyId, target: 'mukellef', id, version, status: 'arsiv', reason: 'Ayrıldı' } as const;
  // Archiving the client must not bring the old alerts back: the day on which the engagement ended
  // still counts.
  await owner.call('ofis.durumDegistir', away);
  expect(told('2026-04-29')).toEqual([]);
});

// A company that declares VAT but has never recorded a provisional return may have forgotten it,
// so it is asked. If many companies show the same gap, the office evidently records such returns
// elsewhere, and nobody is asked.
test('the first return of a profit is asked about where VAT was declared, unless many companies record none', async () => {
  const { core, owner, repo } = await office();
  core.setNow('2026-03-10T09:00:00.000Z');
  const file = (companyId: string, kind: DeclarationKind, periodLabel: string) =>
    owner.call('beyanname.kaydet', {
      companyId,
      kind,
      periodLabel,
      status: 'verildi',
      totals: { odenecekMinor: 0 },
    });
  const client = async (code: string, companyType: CompanyType) => {
    const { id } = await owner.call('companies.create', { code, name: code, companyType });
    await file(id, 'kdv1', '2025-12');
    return id;
  };
  // Matches only alerts phrased as a question and keeps the company's name before the colon. A
  // title that doesn't match yields an empty list, which flatMap drops.
  const told = () => {
    scanTaxCalendarAlerts(repo, '2026-03-10');
    return listUnresolvedAlerts(repo.db, ['vade'])
      .flatMap(({ title }) => /^(.*): Geçici.*verildi mi/.exec(title)?.[1] ?? [])
      .sort();
  };
  // The association declares VAT too, but it isn't asked about a tax on profits and doesn't count
  // among the companies without such a return.
  await client('Dernek', 'DERNEK');
  for (const code of ['A', 'B', 'C']) await client(code, 'LTD');
  expect(told()).toEqual(['A', 'B', 'C']);
  // Three companies without the return are asked one by one, with a fourth the question stops.
  // Once the fourth has filed its return, three are left and are asked again.
  const last = await client('D', 'SAHIS');
  expect(told()).toEqual([]);
  await file(last, 'gecici', '2025-Q4');
  expect(told()).toEqual(['A', 'B', 'C']);
});

// The client came on 5 January, December's VAT is due on the 28th, and the company's age is
// unknown. Books of 2025 prove that it existed then; books that begin in 2026 make it doubtful and
// lower the alert to a warning.
test.each([
  ['is missed', null, 'kritik'],
  ['is missed, as its books prove', 2025, 'kritik'],
  ['may be from before it was founded', 2026, 'uyari'],
])('a client’s first return, whose work the office has opened, %s', async (_, year, severity) => {
  const { core, owner, companyId, repo } = await office();
  core.setNow('2026-01-10T09:00:00.000Z');
  if (year) await owner.call('periods.create', { companyId, year, interimMonths: 12 });
  const told = () => {
    scanTaxCalendarAlerts(repo, '2026-01-30');
    return listUnresolvedAlerts(repo.db, ['vade']).filter(({ title }) => title.includes('beyannamesi'));
  };
  const { id: clientId } = await owner.call('ofis.mukellefKaydet', { companyId, startedOn: '2026-01-05' });
  await owner.call('ofis.yukumlulukKaydet', { companyId, clientId, taxType: 'KDV' });
  const { candidates } = await owner.call('ofis.donemIsleri', {});
  // Nothing is told while no work has been opened. By turning the candidate into work the office
  // accepts the return as its own, and from then on it can be missed.
  expect(told()).toEqual([]);
  await owner.call('ofis.takvimdenIsOlustur', { items: candidates });
  expect(told()).toMatchObject([{ severity, title: expect.stringContaining('Aralık 2025') }]);
});

// The client came in May, and works were opened for what was due, April's VAT among it. The later
// returns start with May, so nothing proves that the company was already there in April.
test('a quarter’s return doesn’t tell that a new client’s company was there in its first month', async () => {
  const { core, owner, companyId, repo } = await office();
  core.setNow('2026-05-12T09:00:00.000Z');
  const { id: clientId } = await owner.call('ofis.mukellefKaydet', { companyId, startedOn: '2026-05-10' });
  await owner.call('ofis.yukumlulukKaydet', { companyId, clientId, taxType: 'KDV' });
  const { candidates } = await owner.call('ofis.donemIsleri', {});
  await owner.call('ofis.takvimdenIsOlustur', { items: candidates });
  core.setNow('2026-08-20T09:00:00.000Z');
  // The second quarter's return covers April to June, but a company founded in May files it just
  // the same. The missing April return must therefore remain a question and not become a firm
  // claim.
  for (const [kind, periodLabel] of [
    ['kdv1', '2026-05'],
    ['kdv1', '2026-06'],
    ['gecici', '2026-Q2'],
  ] as const)
    await owner.call('beyanname.kaydet', { companyId, kind, periodLabel, status: 'verildi', totals: {} });
  scanTaxCalendarAlerts(repo, '2026-08-20');
  expect(listUnresolvedAlerts(repo.db, ['vade'])).toContainEqual(
    expect.objectContaining({
      severity: 'uyari',
      title: expect.stringMatching(/KDV .*Nisan 2026.*yeni mi kuruldu/),
    }),
  );
});

// A newer data package carries the same return with a later day. The old row has to give way to
// it, and a plan made for the old day has to move along.
test('a deadline that a newer package puts off stands once, on its new day, with what was planned for it', async () => {
  const { owner, companyId, repo } = await office();
  const vat = async () =>
    (await owner.call('uyum.takvim', { companyId, taxType: 'KDV' })).items.filter(
      ({ periodLabel }) => periodLabel === '2025-12',
    );
  const [row] = await vat();
  // Stops with a clear message if the seeded calendar lacks this row, and tells the type checker
  // that it exists for what follows.
  if (!row) throw new Error('KDV günü bulunamadı.');
  const payment = { companyId, dueDate: '2026-01-28', amountMinor: 5_00, currency: 'TRY' };
  await owner.call('uyum.takvimPlanaEkle', { ...payment, calendarId: row.id });
  const { taxType, title, basis } = row;
  const later = { taxType, title, basis, periodLabel: '2025-12', note: null, fetchedAt: null } as const;
  // Tax, title, basis and period are taken over unchanged; only the day and the package version
  // differ. That sameness is what lets the new row be recognised as the old one put off.
  storeCalendarRows(repo, [{ ...later, dueDate: '2026-02-04', source: 'paket', packageVersion: '2026.2' }]);
  expect((await vat()).map(({ dueDate, plans }) => [dueDate, plans[0]?.dueDate])).toEqual([
    ['2026-02-04', '2026-02-04'],
  ]);
  const { lines } = await owner.call('cashPlan.get', { companyId });
  // The planned payment and the calendar row must not both appear in the plan. One line remains,
  // and it stands on the new day.
  expect(lines.filter(({ label }) => label.startsWith(title)).map(({ date }) => date)).toEqual([
    '2026-02-04',
  ]);
});

// An alert already raised for 28 January has to be resolved once the authority's row with a later
// day is stored, or users would be warned of a day that no longer holds.
test('the alert of a day that the authority has moved gives way to that of the new one', async () => {
  const { core, owner, repo } = await office();
  const ofVat = (day: string) => {
    scanTaxCalendarAlerts(repo, day);
    return listUnresolvedAlerts(repo.db, ['vade']).flatMap(({ title, dueDate }) =>
      title.includes(': KDV') ? dueDate : [],
    );
  };
  expect(ofVat('2026-01-24')).toEqual(['2026-01-28']);
  const [vat] = (await owner.call('uyum.takvim', { taxType: 'KDV' })).items.filter(
    ({ dueDate }) => dueDate === '2026-01-28',
  );
  if (!vat) throw new Error('KDV günü bulunamadı.');
  const { taxType, title, periodLabel } = vat;
  const moved = {
    taxType,
    title,
    periodLabel: periodLabel ?? '',
    dueDate: '2026-02-02',
    source: 'GIB',
  } as const;
  const rest = { note: null, basis: 'Sirküler', fetchedAt: null, packageVersion: null };
  insertTaxCalendarRows(core.database.db, [{ ...moved, ...rest }]);
  // On 24 January the new day is nine days off, too far for an alert, so none is open at all. On
  // the 27th it is six days off and the alert appears with the new day.
  expect([ofVat('2026-01-24'), ofVat('2026-01-27')]).toEqual([[], ['2026-02-02']]);
});

// Two companies plan the same tax: one for the deadline itself, one for a day of its own choice
// two days earlier. Only the first has tied its payment to the deadline.
test('a payment planned for a tax day follows the authority to its new day, another one stays', async () => {
  const vat = (day: string) => ({
    resultContainer: [
      {
        title: 'Katma Değer Vergisinin Beyan ve Ödemesi',
        taxType: 'Katma Değer Vergisi',
        periodDescription: 'Aralık 2025 Dönemi',
        stopdate: `${day}T00:00:00`,
      },
    ],
  });
  const none = { resultContainer: [] };
  // The eight replies are laid out as four for each of the two downloads, served in order. The
  // first reply of the second download brings the moved day.
  const days = [vat('2026-01-28'), none, none, none, vat('2026-02-02'), none, none, none];
  const { owner, companyId } = await office(days);
  const { id: other } = await owner.call('companies.create', { code: 'BORA', name: 'Bora' });
  await owner.call('uyum.takvimGuncelle', {});
  const rows = (await owner.call('uyum.takvim', {})).items.filter(({ dueDate }) => dueDate === '2026-01-28');
  const calendarId = rows.find(({ source }) => source === 'GIB')?.id ?? '';
  const payment = { calendarId, amountMinor: 100, currency: 'TRY' };
  await owner.call('uyum.takvimPlanaEkle', { ...payment, companyId, dueDate: '2026-01-28' });
  await owner.call('uyum.takvimPlanaEkle', { ...payment, companyId: other, dueDate: '2026-01-26' });
  await owner.call('uyum.takvimGuncelle', {});
  const dayOf = async (id: string) => (await owner.call('cashflowItems.list', { companyId: id }))[0]?.dueDate;
  // Ada's payment stood on the old deadline and goes to 2 February with it. Bora's stays on 26
  // January, which is still in time.
  expect([await dayOf(companyId), await dayOf(other)]).toEqual(['2026-02-02', '2026-01-26']);
  const { items } = await owner.call('uyum.takvim', {});
  // As the program words it and as the authority does, both on the new day.
  expect(
    items
      .filter(({ title, periodLabel }) => /^(KDV|Katma)/.test(title) && /2025/.test(periodLabel ?? ''))
      .map(({ dueDate, plans, isRepeat }) => [dueDate, plans.length, isRepeat]),
  ).toEqual([
    ['2026-02-02', 2, false],
    ['2026-02-02', 2, true],
  ]);
});

// Closing a company doesn't end what it owes for the time before. December's VAT is still warned
// of, December's withholding isn't, because it was filed with nothing to pay.
test('a company that was closed is warned of its last returns that it hasn’t filed and paid, beside others too', async () => {
  const { core, owner, companyId, repo } = await office();
  const nothingToPay = { periodLabel: '2025-12', status: 'verildi', totals: { odenecekMinor: 0 } } as const;
  await owner.call('beyanname.kaydet', { companyId, kind: 'muhtasar', ...nothingToPay });
  await owner.call('companies.setStatus', { id: companyId, version: 1, status: 'kapali', reason: 'Tasfiye' });
  // Stamp duty and the second VAT return are left out by their titles, since they fall on similar
  // days and this company has neither filed nor excluded them.
  const warned = (day: string, dueDate: string) => {
    scanTaxCalendarAlerts(repo, day);
    return listUnresolvedAlerts(repo.db, ['vade']).some(
      (alert) => alert.dueDate === dueDate && !alert.title.includes('Damga') && !alert.title.includes('2 No'),
    );
  };
  expect(warned('2026-01-22', '2026-01-28')).toBe(true);
  expect(warned('2026-01-22', '2026-01-26')).toBe(false);
  // In July the return for June is due, a month that began long after the closing, so nobody is
  // left to be warned.
  expect(warned('2026-07-22', '2026-07-28')).toBe(false);
  core.setNow('2026-01-22T09:00:00.000Z');
  const { vergiTakvimi } = await owner.call('genelbakis.ozet', {});
  expect(vergiTakvimi.items.map(({ taxType }) => taxType)).toContain('KDV');
});

// November is paid, December declared but unpaid, and January and February weren't filed. The last
// day is 20 February, so February is the last month with a return.
test('what a closed company has left unpaid and unfiled is told as that of an open one', async () => {
  const { core, owner, companyId, repo } = await office();
  core.setNow('2026-02-27T09:00:00.000Z');
  for (const [periodLabel, day] of [
    ['2025-11', '2025-12-26'],
    ['2025-12', '2026-01-28'],
  ] as const) {
    const filed = { companyId, kind: 'kdv1', periodLabel, status: 'verildi', filedAt: day } as const;
    await owner.call('beyanname.kaydet', { ...filed, totals: { odenecekMinor: 5_000_00 } });
  }
  const fields = {
    companyId,
    kind: 'odeme',
    source: 'vergi',
    title: 'Kasım KDV',
    dueDate: '2025-12-26',
  } as const;
  const payment = await owner.call('cashflowItems.create', { ...fields, amountMinor: 5_000_00 });
  await owner.call('cashflowItems.setStatus', { ...payment, status: 'gerceklesti', settledOn: '2025-12-26' });
  const closing = { status: 'kapali', reason: 'Tasfiye', lastDay: '2026-02-20' } as const;
  await owner.call('companies.setStatus', { id: companyId, version: 1, ...closing });
  // Read on 5 May, when all of these days have passed. Exactly two critical alerts may remain: one
  // for December's unpaid tax and one for January's return that also counts February's.
  scanTaxCalendarAlerts(repo, '2026-05-05');
  const told = listUnresolvedAlerts(repo.db, ['vade']).filter(({ severity }) => severity === 'kritik');
  expect(told.map(({ title }) => title).sort()).toEqual([
    expect.stringMatching(/Aralık 2025.* — vergisi ödenmemiş/),
    expect.stringMatching(/Ocak 2026.* — bu ve sonraki 1 beyanname kayıtlı değil/),
  ]);
});

// The alert is a warning a week ahead and critical on the last day. The day after, the reminder
// closes; a company that has never filed anything isn't told of a missed return here.
test('an alert grows urgent as its day nears, and closes after it', async () => {
  const { repo } = await office();
  const vatAlertOn = (day: string) => {
    scanTaxCalendarAlerts(repo, day);
    return listUnresolvedAlerts(repo.db, ['vade']).filter(({ dueDate }) => dueDate === '2026-01-28');
  };
  expect(vatAlertOn('2026-01-21')).toMatchObject([
    { severity: 'uyari', title: expect.stringContaining('7 gün sonra') },
  ]);
  expect(vatAlertOn('2026-01-28')).toMatchObject([
    { severity: 'kritik', title: expect.stringContaining('son gün bugün') },
  ]);
  expect(vatAlertOn('2026-01-29')).toEqual([]);
});

test('the last day of a return that a company has never filed beside its others is not urgent', async () => {
  // Needs its own core because the company's card has to be created in April as well; the shared
  // helper would date it to January.
  const core = await testCore({ now: '2026-04-27T09:00:00.000Z', seeded: true });
  const owner = await core.signedIn('sahip');
  const card = { code: 'ADA', name: 'Ada', companyType: 'LTD' } as const;
  const { id: companyId } = await owner.call('companies.create', card);
  for (const periodLabel of ['2025-12', '2026-01', '2026-02']) {
    const filed = { companyId, kind: 'kdv1', periodLabel, status: 'verildi', filedAt: '2026-03-20' } as const;
    await owner.call('beyanname.kaydet', { ...filed, totals: { odenecekMinor: 5_000_00 } });
  }
  const { db } = core.database;
  scanTaxCalendarAlerts(systemContext(db, '2026-04-27T09:00:00.000Z'), '2026-04-27');
  const told = listUnresolvedAlerts(db, ['vade']).filter(({ title }) => /son gün/.test(title));
  // The titles are matched from the colon on, so that plain VAT isn't confused with the second VAT
  // return. VAT has been filed three times and is critical on the eve of its day, the two that
  // were never filed remain warnings.
  const severityOf = (name: RegExp) => told.find(({ title }) => name.test(title))?.severity;
  expect([/: 2 No.lu KDV/, /: Damga/, /: KDV/].map(severityOf)).toEqual(['uyari', 'uyari', 'kritik']);
});

// The VAT alert is shared, but each user sees it by the companies that are open to him, and
// closing it is a matter of the one who closes.
test('each clerk hears of a last day while a client whom he sees owes it, whatever another one has closed', async () => {
  const { core, owner, companyId, repo } = await office();
  const { id: other } = await owner.call('companies.create', {
    code: 'BORA',
    name: 'Bora',
    companyType: 'LTD',
  });
  // A clerk's access is limited to the listed companies. The owner, third in the list, sees both,
  // and the expected counts follow this order.
  const clerk = (id: string, ...companyIds: string[]) =>
    core.signedIn('finans', { id, companyIds, allCompanies: false });
  core.setNow('2026-01-27T09:00:00.000Z');
  const users = [await clerk('ayse', companyId), await clerk('mehmet', other), owner];
  const vatAlerts = async () => {
    scanTaxCalendarAlerts(repo, '2026-01-27');
    const lists = [];
    for (const { call } of users) lists.push((await call('bildirim.list', {})).items);
    return lists.map((items) => items.filter(({ title }) => title.startsWith('Vergi takvimi: KDV')));
  };
  const [[first] = []] = await vatAlerts();
  // Ayşe closes the alert for herself with the version she saw. A new scan must not bring it back
  // to her, and Mehmet and the owner keep it.
  await users[0]?.call('bildirim.close', { id: first?.id ?? '', version: first?.version ?? 0 });
  expect((await vatAlerts()).map((items) => items.length)).toEqual([0, 1, 1]);
  const vat = { kind: 'kdv1', periodLabel: '2025-12', status: 'verildi', filedAt: '2026-01-20' } as const;
  await owner.call('beyanname.kaydet', { ...vat, companyId: other, totals: { odenecekMinor: 0 } });
  // Bora's return is filed with nothing to pay, so Mehmet has no client left who owes it. The
  // owner still sees Ada, who does, and keeps the alert.
  expect((await vatAlerts()).map((items) => items.length)).toEqual([0, 0, 1]);
});

// The yearly income tax return concerns persons only. With nothing but an LTD it raises no alert;
// one sole trader added a day later is enough.
test('corporations alone are not reminded of the income tax of persons', async () => {
  const { repo, owner } = await office();
  const returnsOn = (day: string) => {
    scanTaxCalendarAlerts(repo, day);
    return listUnresolvedAlerts(repo.db, ['vade']).filter(({ title }) => title.includes('Yıllık Gelir'));
  };
  expect(returnsOn('2026-03-27')).toEqual([]);
  await owner.call('companies.create', { code: 'KISI', name: 'Ayşe Demir', companyType: 'SAHIS' });
  expect(returnsOn('2026-03-28')).toHaveLength(1);
});

// One calendar year is split into two fiscal periods, each with a corporate return. Both returns
// are labelled '2026', so the day and the period id have to tell them apart.
test('the corporate returns of the months before a liquidation and of the rest of its year have a last day each', async () => {
  const { core, owner, companyId } = await office();
  core.setNow('2027-01-15T09:00:00.000Z');
  const periodOf = (startDate: string, endDate: string) =>
    owner.call('periods.create', { companyId, year: 2026, interimMonths: 12, startDate, endDate });
  const { id: periodId } = await periodOf('2026-01-01', '2026-05-31');
  await periodOf('2026-06-01', '2026-12-31');
  const { db } = core.database;
  // Reads the shared deadlines for a range and shows each corporate return as its day and whether
  // it is settled, which keeps both returns of the year visible side by side.
  const duesOf = (from: string, to: string) =>
    sharedDeadlines(db, listCompanies(db), from, to).flatMap(({ row, isSettled }) =>
      row.taxType === 'Kurumlar vergisi' ? `${row.dueDate} ${isSettled}` : [],
    );
  // The first period ends in May, and the fourth month after it is September. The second one ends
  // in December and has the usual day in April.
  expect(duesOf('2026-09-24', '2026-09-30')).toEqual(['2026-09-30 false']);
  const filed = { companyId, periodId, kind: 'kurumlar', periodLabel: '2026', status: 'verildi' } as const;
  await owner.call('beyanname.kaydet', { ...filed, filedAt: '2026-09-20', totals: { odenecekMinor: 0 } });
  expect(duesOf('2026-09-24', '2026-09-30')).toEqual(['2026-09-30 true']);
  // The return filed for the first period mustn't settle the second one in spite of the equal
  // label. It was recorded with the period's id, which decides.
  expect(duesOf('2027-04-24', '2027-04-30')).toEqual(['2027-04-30 false']);
  const calendarOf = (year: number) =>
    owner.call('uyum.takvim', { companyId, taxType: 'Kurumlar vergisi', year });
  // In 2026 the calendar has no separate row for the short period, so the note has to give its
  // range and its last day in words.
  expect((await calendarOf(2026)).suzgec?.aciklama).toContain(
    '01.01.2026–31.05.2026 hesap döneminin kurumlar vergisi beyannamesi listede ayrı satır değildir; son günü 30.09.2026.',
  );
  expect((await calendarOf(2027)).items).toMatchObject([{ periodLabel: '2026', filed: [] }]);
});

// Here the first period ends on 19 October, so its return is due at the end of February 2027. The
// 28th is a Sunday, which makes it 1 March.
test('the return of the months before a liquidation in October has its tax and what they left unpaid on its own day', async () => {
  const { core, owner, companyId } = await office();
  core.setNow('2027-02-26T09:00:00.000Z');
  const periodOf = (startDate: string, endDate: string) =>
    owner.call('periods.create', { companyId, year: 2026, interimMonths: 12, startDate, endDate });
  const { id: periodId } = await periodOf('2026-01-01', '2026-10-19');
  await periodOf('2026-10-20', '2026-12-31');
  const filed = { companyId, periodId, status: 'verildi' } as const;
  const file = (kind: 'gecici' | 'kurumlar', periodLabel: string, calculated: number, toPay: number) =>
    owner.call('beyanname.kaydet', {
      ...filed,
      kind,
      periodLabel,
      filedAt: kind === 'gecici' ? '2026-11-16' : '2027-02-26',
      totals: { hesaplananMinor: calculated * 100, odenecekMinor: toPay * 100 },
    });
  await file('gecici', '2026-Q3', 15_000, 15_000);
  const planned = async () =>
    (await owner.call('cashPlan.get', { companyId, allLines: true })).lines.flatMap((line) =>
      line.category === 'vergi_takvimi' && line.label.startsWith('Kurumlar')
        ? [[line.date, line.amountMinor]]
        : [],
    );
  // The return asks for the whole 40.000 that it calculates, so it hasn't taken off the 15.000 of
  // the unpaid third quarter. They are contained in it, and the quarter by itself owes 0.
  await file('kurumlar', '2026', 40_000, 40_000);
  // The first line has the declared amount. The second return hasn't been filed yet, so its amount
  // is null: the day is known, the sum isn't.
  expect(await planned()).toEqual([
    ['2027-03-01', 40_000_00],
    ['2027-04-30', null],
  ]);
  const { items } = await owner.call('uyum.takvim', { companyId, taxType: 'Geçici vergi', year: 2026 });
  expect(items.find(({ periodLabel }) => periodLabel === '2026-Ç3')?.unplannedMinor).toBe(0);
  const plan = (payment: { dueDate: string; amountMinor: number; calendarId?: string | undefined }) =>
    owner.call('cashflowItems.create', {
      companyId,
      kind: 'odeme',
      source: 'vergi',
      title: 'Kurumlar vergisi',
      ...payment,
    });
  // Both returns have this row.
  const [row] = (await owner.call('uyum.takvim', { companyId, taxType: 'Kurumlar vergisi', year: 2027 }))
    .items;
  const rest = await plan({ dueDate: '2027-04-30', amountMinor: 5_000_00, calendarId: row?.calendarId });
  // The payment planned for 30 April replaces the line of that day only, though the calendar row
  // it points to serves both returns.
  expect(await planned()).toEqual([['2027-03-01', 40_000_00]]);
  await owner.call('cashflowItems.setStatus', { ...rest, status: 'iptal', reason: 'Yanlış kayıt' });
  await plan({ dueDate: '2027-03-01', amountMinor: 40_000_00 });
  // After that plan is cancelled, one for 1 March without any row id replaces the other line. The
  // due date alone is enough to match it.
  expect(await planned()).toEqual([['2027-04-30', null]]);
});

// The payment of 700,00 equals February's tax and bears its due day, so January's 500,00 stay
// owed. This must hold when January is asked for alone and February's return isn't in the list.
test('a tax that stayed unpaid isn’t paid by what was paid for the next month, also in a calendar of its month alone', async () => {
  const { core, owner, companyId } = await office();
  core.setNow('2026-04-10T09:00:00.000Z');
  for (const [periodLabel, filedAt, lira] of [
    ['2026-01', '2026-02-24', 500],
    ['2026-02', '2026-03-24', 700],
  ] as const)
    await owner.call('beyanname.kaydet', {
      companyId,
      kind: 'muhtasar',
      periodLabel,
      status: 'verildi',
      filedAt,
      totals: { odenecekMinor: lira * 100 },
    });
  const day = { dueDate: '2026-03-26', settledOn: '2026-03-26' };
  const fields = { companyId, kind: 'odeme', source: 'vergi', title: 'Muhtasar ödemesi' } as const;
  const payment = await owner.call('cashflowItems.create', { ...fields, ...day, amountMinor: 700_00 });
  await owner.call('cashflowItems.setStatus', { ...payment, ...day, status: 'gerceklesti', reason: null });
  const ofMonth = async (month: number) =>
    (await owner.call('uyum.takvim', { companyId, taxType: 'Muhtasar', year: 2026, month })).items.map(
      ({ unplannedMinor }) => unplannedMinor,
    );
  expect([await ofMonth(2), await ofMonth(3)]).toEqual([[500_00], [0]]);
});

// Withholding of 500,00 and VAT of 700,00 fall due in the same month. What a payment is for has to
// be found from its title and its amount, and must come out the same whichever taxes are being
// shown.
test('of a payment for the tax office each tax is paid once, also in a calendar of one tax alone', async () => {
  const { core, owner, companyId } = await office();
  core.setNow('2026-04-10T09:00:00.000Z');
  for (const [kind, lira] of [
    ['muhtasar', 500],
    ['kdv1', 700],
  ] as const) {
    const filed = {
      status: 'verildi',
      filedAt: '2026-03-24',
      totals: { odenecekMinor: lira * 100 },
    } as const;
    await owner.call('beyanname.kaydet', { companyId, kind, periodLabel: '2026-02', ...filed });
  }
  const pay = async (dueDate: string, lira: number, title = 'Vergi dairesi ödemesi') => {
    const fields = { companyId, kind: 'odeme', source: 'vergi', title, dueDate } as const;
    const payment = await owner.call('cashflowItems.create', { ...fields, amountMinor: lira * 100 });
    const made = { ...payment, status: 'gerceklesti', settledOn: dueDate, reason: null } as const;
    await owner.call('cashflowItems.setStatus', made);
  };
  const left = async (taxType?: string) =>
    (await owner.call('uyum.takvim', { companyId, taxType, month: 3 })).items
      .filter(({ filed }) => filed.length)
      .map(({ unplannedMinor }) => unplannedMinor);
  // Neither of these two payments may reduce the VAT return, although both titles contain the
  // word: import VAT isn't paid with the return, and the second names another company on file.
  await pay('2026-03-27', 900, 'İthalat KDV’si');
  // The company has to exist before the next payment is made. It is its name on a card that shows
  // the title to be about somebody else.
  await owner.call('companies.create', { code: 'KYA', name: 'Kaya Nakliyat Ltd. Şti.' });
  await pay('2026-03-27', 900, 'Kaya Nakliyat KDV');
  expect(await left()).toEqual([500_00, 700_00]);
  await pay('2026-03-27', 700);
  // 700,00 to the tax office equals the VAT exactly and pays it, not the withholding that comes
  // first. The views of a single tax confirm that the same payment isn't used once more there.
  expect([await left(), await left('Muhtasar'), await left('KDV')]).toEqual([[500_00, 0], [500_00], [0]]);
  const corrected = { filedAt: '2026-04-08', totals: { odenecekMinor: 900_00 } };
  await owner.call('beyanname.kaydet', {
    companyId,
    kind: 'kdv1',
    periodLabel: '2026-02',
    status: 'verildi',
    ...corrected,
  });
  // The corrected return asks for 900,00. What was paid stays credited, so 200,00 are owed and not
  // the whole sum anew.
  expect(await left()).toEqual([500_00, 200_00]);
});

// The payment names no tax. 4.281,83 is the VAT of 3.490,83 plus 791,00, the stamp duty of that
// return, while it exceeds the withheld tax by 472,35. It must go to the VAT, although it would be
// enough to cover the other.
test('a payment for the tax office is for the return whose tax it makes with its own stamp duty', async () => {
  const { core, owner, companyId } = await office();
  core.setNow('2026-12-05T09:00:00.000Z');
  for (const [kind, odenecekMinor] of [
    ['muhtasar', 3_809_48],
    ['kdv1', 3_490_83],
  ] as const) {
    const filed = { kind, periodLabel: '2026-10', status: 'verildi', filedAt: '2026-11-20' } as const;
    await owner.call('beyanname.kaydet', { companyId, ...filed, totals: { odenecekMinor } });
  }
  const day = '2026-11-24';
  const fields = { companyId, kind: 'odeme', source: 'vergi', title: 'Vergi dairesi', dueDate: day } as const;
  const payment = await owner.call('cashflowItems.create', { ...fields, amountMinor: 4_281_83 });
  await owner.call('cashflowItems.setStatus', { ...payment, status: 'gerceklesti', settledOn: day });
  const { items } = await owner.call('uyum.takvim', { companyId, month: 11 });
  const filed = items.filter((item) => item.filed.length);
  expect(filed.map(({ unplannedMinor }) => unplannedMinor)).toEqual([3_809_48, 0]);
});

// Two returns of 500,00 each, due in different months, are paid by one sum of 1.000,00. The first
// title names the month, the second names only taxes; in both cases the sum shows that it is for
// both.
test.each([
  ['Ocak vergileri', '2026-03-02'],
  ['Vergi ödemesi', '2026-02-18'],
])('“%s” on %s pays both returns whose sum it is', async (title, dueDate) => {
  const { core, owner, companyId } = await office();
  core.setNow('2026-03-02T09:00:00.000Z');
  for (const kind of ['muhtasar', 'kdv1'] as const) {
    const filed = { kind, periodLabel: '2026-01', status: 'verildi', filedAt: '2026-02-18' } as const;
    await owner.call('beyanname.kaydet', { companyId, ...filed, totals: { odenecekMinor: 500_00 } });
  }
  const fields = { companyId, kind: 'odeme', title, dueDate } as const;
  const payment = await owner.call('cashflowItems.create', { ...fields, amountMinor: 1_000_00 });
  const made = { ...payment, status: 'gerceklesti', settledOn: dueDate, reason: null } as const;
  await owner.call('cashflowItems.setStatus', made);
  // Each tax is looked at in the month of its own due day. January's withholding falls due in
  // February and its VAT in March, because 28 February is a Saturday.
  for (const [taxType, month] of [
    ['Muhtasar', 2],
    ['KDV', 3],
  ] as const) {
    const { items } = await owner.call('uyum.takvim', { companyId, taxType, month });
    const filed = items.filter((item) => item.filed.length);
    expect(filed.map(({ unplannedMinor }) => unplannedMinor)).toEqual([0]);
  }
});

// The last column is what stays owed of 500,00. A payment counts if its title names the tax and,
// where it names a period, the right one: “2025/4” is the fourth quarter, while “12. ay” is
// December and not January. Titles with 7440 or about customers' payments leave the return open
// even with the right amount.
test.each([
  ['Geçici vergi 2025/4', '2026-02-17', 'Geçici vergi', 2, 0],
  // Though another company is called “Ocak”.
  ['Ocak KDV', '2026-03-02', 'KDV', 3, 0],
  ['7440 5. taksit', '2026-03-02', 'KDV', 3, 500_00],
  ['Müşteri KDV ödemeleri', '2026-03-02', 'KDV', 3, 500_00],
  ['7440 Ocak KDV taksiti', '2026-02-02', 'KDV', 3, 500_00],
  ['KDV 12. ay', '2026-03-02', 'KDV', 3, 500_00],
])(
  '“%s”, paid on %s, leaves of that month’s tax what it doesn’t pay',
  async (title, day, taxType, month, left) => {
    const { core, owner, companyId } = await office();
    await owner.call('companies.create', { code: 'OCK', name: 'Ocak Ltd. Şti.' });
    core.setNow(`${day}T09:00:00.000Z`);
    // The tax in the row chooses the return to record: January's VAT, or the provisional return of
    // the last quarter. Both are filed on the day of payment and ask for 500,00.
    const [kind, periodLabel] =
      taxType === 'KDV' ? (['kdv1', '2026-01'] as const) : (['gecici', '2025-Q4'] as const);
    const filed = { kind, periodLabel, status: 'verildi', filedAt: day } as const;
    await owner.call('beyanname.kaydet', { companyId, ...filed, totals: { odenecekMinor: 500_00 } });
    const fields = { companyId, kind: 'odeme', source: 'vergi', title, dueDate: day } as const;
    const payment = await owner.call('cashflowItems.create', { ...fields, amountMinor: 500_00 });
    const made = { ...payment, status: 'gerceklesti', settledOn: day, reason: null } as const;
    await owner.call('cashflowItems.setStatus', made);
    const { items } = await owner.call('uyum.takvim', { companyId, taxType, month });
    expect(items[0]?.unplannedMinor).toBe(left);
  },
);

// January's VAT is 500 and February's 700. A title naming both months pays the older first, so
// 1.100 leave 100 of February. Without months, 1.200 is the exact sum and pays both, while 700
// matches February alone and leaves January's 500.
test.each([
  ['Ocak ve Şubat KDV', 1_100, [0, 100_00]],
  ['KDV', 1_200, [0, 0]],
  // Of any other amount nothing tells that it is for both.
  ['KDV', 700, [500_00, 0]],
])(
  'a payment called “%s” of %d lira leaves of two months’ tax what it doesn’t pay',
  async (title, lira, left) => {
    const { core, owner, companyId } = await office();
    core.setNow('2026-03-30T09:00:00.000Z');
    for (const [periodLabel, filedAt, tax] of [
      ['2026-01', '2026-02-24', 500],
      ['2026-02', '2026-03-24', 700],
    ] as const) {
      const filed = { kind: 'kdv1', periodLabel, status: 'verildi', filedAt } as const;
      await owner.call('beyanname.kaydet', { companyId, ...filed, totals: { odenecekMinor: tax * 100 } });
    }
    const fields = { companyId, kind: 'odeme', title, dueDate: '2026-03-30' } as const;
    const payment = await owner.call('cashflowItems.create', { ...fields, amountMinor: lira * 100 });
    const made = { ...payment, status: 'gerceklesti', settledOn: '2026-03-30', reason: null } as const;
    await owner.call('cashflowItems.setStatus', made);
    // Both months appear in March: January's day moved from Saturday 28 February to 2 March, and
    // February's from Saturday 28 March to the 30th.
    const { items } = await owner.call('uyum.takvim', { companyId, taxType: 'KDV', month: 3 });
    expect(items.map(({ unplannedMinor }) => unplannedMinor)).toEqual(left);
  },
);

// Of January's 30.000 a first instalment of 10.000 is paid, then February's 22.000 is declared. An
// instalment goes on with January: 10.000 leave 10.000, and 20.400 pay the rest, the 400 above it
// being surcharge. A plain “KDV” goes to the newer month and leaves 12.000 of it.
test.each([
  ['goes on with the month that was paid in part', 'KDV 2. taksit', 10_000, [10_000_00, 22_000_00]],
  ['pays the rest with its surcharge', 'KDV 2. taksit', 20_400, [0, 22_000_00]],
  ['pays a part of the newer month', 'KDV', 10_000, [20_000_00, 12_000_00]],
])('a late payment without its month %s', async (_, title, lira, left) => {
  const { core, owner, companyId } = await office();
  const file = (periodLabel: string, filedAt: string, tax: number) => {
    core.setNow(`${filedAt}T09:00:00.000Z`);
    const filed = { kind: 'kdv1', periodLabel, status: 'verildi', filedAt } as const;
    return owner.call('beyanname.kaydet', { companyId, ...filed, totals: { odenecekMinor: tax * 100 } });
  };
  const pay = async (dueDate: string, own: string, paid: number) => {
    // The clock moves to the day of each payment, as it does for each return, so that everything
    // is recorded in the order in which it happened.
    core.setNow(`${dueDate}T09:00:00.000Z`);
    const fields = { companyId, kind: 'odeme', title: own, dueDate, amountMinor: paid * 100 } as const;
    const payment = await owner.call('cashflowItems.create', fields);
    await owner.call('cashflowItems.setStatus', { ...payment, status: 'gerceklesti', settledOn: dueDate });
  };
  await file('2026-01', '2026-02-24', 30_000);
  await pay('2026-03-02', 'KDV 1. taksit', 10_000);
  await file('2026-02', '2026-03-22', 22_000);
  await pay('2026-03-25', title, lira);
  const { items } = await owner.call('uyum.takvim', { companyId, taxType: 'KDV', month: 3 });
  expect(items.map(({ unplannedMinor }) => unplannedMinor)).toEqual(left);
});

// The tax is 40.000 in two halves. A second instalment paid early counts for July, even in March
// or June. If last year's return is on file with an unpaid second half, the payment in April is
// taken as that one, late, and the 20.000 of July stay owed.
test.each([
  ['with the first one', '2026-03-31', 20_000, null, 0],
  ['in June', '2026-06-15', 20_000, null, 0],
  ['late, as last year’s return asked for as much', '2026-04-15', 20_000, 40_000, 20_000_00],
  ['late, as last year’s return asked for it', '2026-04-15', 15_000, 30_000, 20_000_00],
])('the second half of a year’s income tax is paid %s', async (_, day, lira, lastYear, left) => {
  const { core, owner } = await office();
  const person = { code: 'HY', name: 'Hasan Yılmaz', companyType: 'SAHIS', bookType: 'isletme' } as const;
  const { id: companyId } = await owner.call('companies.create', person);
  const file = async (year: number, tax: number) => {
    core.setNow(`${year + 1}-03-20T09:00:00.000Z`);
    await owner.call('periods.create', { companyId, year, interimMonths: 12 });
    const filed = {
      kind: 'diger',
      periodLabel: `${year}`,
      status: 'verildi',
      filedAt: `${year + 1}-03-20`,
    } as const;
    const totals = { odenecekMinor: tax * 100 };
    await owner.call('beyanname.kaydet', { companyId, ...filed, note: 'Yıllık gelir vergisi', totals });
  };
  const pay = async (title: string, dueDate: string, paid: number) => {
    core.setNow(`${dueDate}T09:00:00.000Z`);
    const fields = { companyId, kind: 'odeme', source: 'vergi', title, dueDate } as const;
    const payment = await owner.call('cashflowItems.create', { ...fields, amountMinor: paid * 100 });
    await owner.call('cashflowItems.setStatus', { ...payment, status: 'gerceklesti', settledOn: dueDate });
  };
  // Last year's return is recorded first, where the case has one. Half of 40.000 equals this
  // year's half, half of 30.000 is the 15.000 paid; in both cases the amount fits the older debt.
  if (lastYear) await file(2024, lastYear);
  await file(2025, 40_000);
  await pay('Gelir vergisi 1. taksit', '2026-03-31', 20_000);
  await pay('Gelir vergisi 2. taksit', day, lira);
  const { items } = await owner.call('uyum.takvim', { companyId, taxType: 'Gelir vergisi', month: 7 });
  expect(items.map(({ unplannedMinor }) => unplannedMinor)).toEqual([left]);
});

// Two fiscal years begin in 2025, so both corporate returns are labelled '2025' and share a
// calendar row. A plan made for the first one must not be taken for the second.
test('what was planned for a short year’s return is planned for no later return of the same name', async () => {
  const { core, owner, companyId } = await office();
  const year = { companyId, year: 2025 };
  const half = { startDate: '2025-01-01', endDate: '2025-06-30', fiscalYearEnd: '2025-06-30' };
  await owner.call('periods.create', { ...year, interimMonths: 6, ...half });
  const next = { startDate: '2025-07-01', endDate: '2026-06-30' };
  const { id: periodId } = await owner.call('periods.create', { ...year, interimMonths: 12, ...next });
  const ask = { companyId, year: 2026, taxType: 'Kurumlar vergisi' };
  const rows = async () => (await owner.call('uyum.takvim', ask)).items;
  const [{ calendarId } = { calendarId: '' }] = await rows();
  // The row id is the one of the later return, but the due date of 31 October 2025 is that of the
  // short year. The date has to outweigh the id.
  const ofShortYear = { calendarId, companyId, dueDate: '2025-10-31', amountMinor: 3_000_00 };
  await owner.call('uyum.takvimPlanaEkle', { ...ofShortYear, currency: 'TRY' });
  core.setNow('2026-10-29T09:00:00.000Z');
  const filed = { companyId, kind: 'kurumlar', periodLabel: '2025', periodId, status: 'verildi' } as const;
  await owner.call('beyanname.kaydet', { ...filed, totals: { odenecekMinor: 7_000_00 } });
  // The later return shows no plan and its full 7.000,00 as open. Home has to say the same, or the
  // payment would be forgotten.
  expect(await rows()).toMatchObject([{ dueDate: '2026-11-02', plans: [], unplannedMinor: 7_000_00 }]);
  const { vergiTakvimi } = await owner.call('genelbakis.ozet', { companyId });
  expect(vergiTakvimi.items.find(({ taxType }) => taxType === ask.taxType)?.planned).toBe(false);
});

// September asks for 17.335 and October for 9.000. Paying 17.335 again in October is 8.335 too
// much, 90.000 is 81.000 too much, and 14.791 is 5.000 too much after the duty of 791. With that
// duty added to each, 18.126 and 9.791 are right and nothing is told.
test.each([
  [
    'the month again in place of the next one',
    'kdv1',
    [
      ['KDV', 17_335],
      ['KDV', 17_335],
    ],
    '8.335,00 ₺ fazla',
  ],
  [
    'a nought too many',
    'kdv1',
    [
      ['Eylül KDV', 17_335],
      ['Ekim KDV', 90_000],
    ],
    '81.000,00 ₺ fazla',
  ],
  [
    'a round sum beyond the slip',
    'kdv1',
    [
      ['Eylül KDV', 17_335],
      ['Ekim KDV', 9_000 + 791 + 5_000],
    ],
    '5.000,00 ₺ fazla',
  ],
  [
    'the same month twice',
    'kdv1',
    [
      ['Eylül KDV', 17_335],
      ['Eylül KDV', 17_335],
    ],
    'iki kez ödenmiş',
  ],
  [
    'each with its stamp duty',
    'kdv1',
    [
      ['Eylül KDV', 18_126],
      ['Ekim KDV', 9_791],
    ],
    null,
  ],
  [
    'both together',
    'kdv1',
    [
      ['KDV', 17_335],
      ['Eylül ve Ekim KDV', 9_000],
    ],
    null,
  ],
  // Premiums are declared with that tax.
  [
    'the premiums with the tax',
    'muhtasar',
    [
      ['MUHSGK Eylül', 60_000],
      ['Muhtasar Ekim', 9_000],
    ],
    null,
  ],
] as const)(
  'what was paid too much is told in the calendar and as an alert: %s',
  async (_, kind, paid, told) => {
    const { core, owner, companyId, repo } = await office();
    core.setNow('2026-12-10T09:00:00.000Z');
    for (const [periodLabel, filedAt, lira] of [
      ['2026-09', '2026-10-26', 17_335],
      ['2026-10', '2026-11-26', 9_000],
    ] as const)
      await owner.call('beyanname.kaydet', {
        companyId,
        kind,
        periodLabel,
        filedAt,
        status: 'verildi',
        totals: { odenecekMinor: lira * 100 },
      });
    // The first payment of a case is made on 26 October, the second on 26 November. The titles
    // name the month where it matters, otherwise the day has to show which return is meant.
    for (const [at, [title, lira]] of paid.entries()) {
      const dueDate = at ? '2026-11-26' : '2026-10-26';
      const fields = { companyId, kind: 'odeme', source: 'vergi', title, dueDate } as const;
      const payment = await owner.call('cashflowItems.create', { ...fields, amountMinor: lira * 100 });
      await owner.call('cashflowItems.setStatus', { ...payment, status: 'gerceklesti', settledOn: dueDate });
    }
    const { overpaid } = await owner.call('uyum.takvim', { companyId });
    expect(overpaid).toEqual(told ? [expect.stringContaining(told)] : []);
    scanTaxCalendarAlerts(repo, '2026-12-10');
    const alerts = listUnresolvedAlerts(repo.db, ['vade']).filter(({ body }) => body?.includes(' fazla'));
    // The alerts must say word for word what the calendar says, and an empty list has to stay
    // empty on both sides.
    expect(alerts.map(({ body }) => body)).toEqual(overpaid);
  },
);

// Three monthly returns of 8.365,00 with different payments on record. The alert and the cash plan
// follow different rules: an alert needs a payment that shows the company records them, while the
// plan lacks the sums still open, down to 0,78. With nothing recorded at all the plan names only
// the last tax.
test.each<[string, paid: string[], told: string[], lacksInPlan: string, paidMinor?: number]>([
  ['August and October are paid', ['2026-09-28', '2026-11-26'], ['Eylül 2026'], '8.365,00'],
  // October’s payment of two weeks ago may not be recorded yet.
  ['nothing is paid since August', ['2026-09-28'], ['Eylül 2026'], '16.730,00'],
  // All before may have been paid as well.
  ['payments are recorded since October', ['2026-11-26'], ['Eylül 2026'], '8.365,00'],
  // Whoever records no payments is asked for none but the last.
  ['no payment is recorded', [], [], '8.365,00'],
  ['all are paid', ['2026-09-28', '2026-10-26', '2026-11-26'], [], ''],
  ['all but 78 kuruş are paid', ['2026-09-28', '2026-10-26', '2026-11-26'], [], '0,78', 8_364_22],
])(
  'a declared tax that was forgotten is told, and lacks in the cash plan: %s',
  async (_, paid, told, lacksInPlan, paidMinor = 8_365_00) => {
    const { core, owner, companyId, repo } = await office();
    core.setNow('2026-12-10T09:00:00.000Z');
    for (const [periodLabel, day] of [
      ['2026-08', '2026-09-28'],
      ['2026-09', '2026-10-26'],
      ['2026-10', '2026-11-26'],
    ] as const) {
      const filed = { companyId, kind: 'muhtasar', periodLabel, status: 'verildi', filedAt: day } as const;
      await owner.call('beyanname.kaydet', { ...filed, totals: { odenecekMinor: 8_365_00 } });
      // The days listed in the case are those on which a payment was made. For the others only the
      // return is recorded, which is the forgotten tax.
      if (!paid.includes(day)) continue;
      const fields = { companyId, kind: 'odeme', source: 'vergi', title: 'Muhtasar', dueDate: day } as const;
      const payment = await owner.call('cashflowItems.create', { ...fields, amountMinor: paidMinor });
      await owner.call('cashflowItems.setStatus', { ...payment, status: 'gerceklesti', settledOn: day });
    }
    scanTaxCalendarAlerts(repo, '2026-12-10');
    const unpaid = listUnresolvedAlerts(repo.db, ['vade']).filter(({ title }) => title.includes('ödenmemiş'));
    // Cuts an alert's title down to month and year, and to a total if it names one. An alert that
    // wrongly adds up several months would show here by its additional words.
    const toldOf = (title: string) => title.match(/\p{L}+ 2026|toplam [\d.,]+\d/gu)?.join(' ');
    expect(unpaid.map(({ title }) => toldOf(title))).toEqual(told);
    const { issues } = await owner.call('cashPlan.get', { companyId });
    // Takes the amount out of the plan's note about a declared tax without a payment. If there is
    // no such note the value is undefined, which is compared as an empty string.
    const [lacking] = issues.flatMap(
      ({ message }) => /ödenecek ([\d.,]+) ₺ tutarının/.exec(message)?.[1] ?? [],
    );
    expect(lacking ?? '').toBe(lacksInPlan);
  },
);

// Only September's tax is paid. Whether August's is asked for depends on when the office came to
// know the company: the later of the card's creation and the engagement's start counts. August was
// due on 28 September, so a card of 5 September qualifies and one of 5 October doesn't, even with
// an engagement since 2019.
test.each([
  ['2026-10-05', null, []],
  ['2026-01-05', '2026-10-01', []],
  ['2026-10-05', '2019-01-01', []],
  ['2026-09-05', null, ['2026-09-28']],
])(
  'August’s tax is asked for where payments are on record since October, by a card of %s and an engagement of %s: %j',
  async (made, startedOn, told) => {
    const { core, owner, repo } = await office();
    core.setNow(`${made}T09:00:00.000Z`);
    const card = { code: 'BORA', name: 'Bora', companyType: 'LTD' } as const;
    const { id: companyId } = await owner.call('companies.create', card);
    if (startedOn) await owner.call('ofis.mukellefKaydet', { companyId, startedOn });
    core.setNow('2026-11-29T09:00:00.000Z');
    for (const [periodLabel, day] of [
      ['2026-07', '2026-08-26'],
      ['2026-08', '2026-09-28'],
      ['2026-09', '2026-10-26'],
    ] as const) {
      const filed = { companyId, kind: 'kdv1', periodLabel, status: 'verildi', filedAt: day } as const;
      await owner.call('beyanname.kaydet', { ...filed, totals: { odenecekMinor: 30_008_00 } });
    }
    const dueDate = '2026-10-26';
    const fields = { companyId, kind: 'odeme', source: 'vergi', title: 'Eylül KDV', dueDate } as const;
    const payment = await owner.call('cashflowItems.create', { ...fields, amountMinor: 30_008_00 });
    await owner.call('cashflowItems.setStatus', { ...payment, status: 'gerceklesti', settledOn: dueDate });
    scanTaxCalendarAlerts(repo, '2026-11-29');
    const unpaid = listUnresolvedAlerts(repo.db, ['vade']).filter(({ title }) => title.includes('ödenmemiş'));
    // July's tax is unpaid too, but was due on 26 August, before any of these cards or engagements
    // but one, and there the engagement starts in October. So only August's day can appear.
    expect(unpaid.map((alert) => alert.dueDate)).toEqual(told);
  },
);

/**
 * The day serves twice: it is the filing day of the return and the key by which a case says that
 * the return's payment was made or planned. Within one case the days must therefore differ.
 */
type Filed = readonly [kind: 'kdv1' | 'gecici' | 'kurumlar' | 'diger', period: string, day: string];
const VAT: readonly Filed[] = [
  ['kdv1', '2026-11', '2026-12-28'],
  ['kdv1', '2026-12', '2027-01-28'],
  ['kdv1', '2027-01', '2027-03-01'],
];
const QUARTER: Filed = ['gecici', '2026-Q4', '2027-02-17'];
const CORPORATE: Filed = ['kurumlar', '2026', '2027-04-30'];
const INCOME: Filed = ['diger', '2026', '2027-03-31'];
const PERSON = 'SAHIS';
/**
 * The endings of two kinds of alert titles: declared but not paid, and not declared. The cases put
 * the tax's name before them.
 */
const [UNPAID, UNFILED] = ['vergisi ödenmemiş', 'beyannamesi kayıtlı değil'];

// Each row gives the returns filed, the days paid, the days only planned and the alerts expected
// in September 2027, when all days have passed. What a company does record is the evidence:
// payments of VAT show that a corporate tax is missing, but without any payment nothing is asked,
// and VAT returns alone don't prove that a corporate return is missing.
test.each<[string, 'LTD' | 'SAHIS', readonly Filed[], paid: string[], planned: string[], string[]]>([
  [
    'corporate tax beside VAT',
    'LTD',
    [...VAT, CORPORATE],
    ['2026-12-28', '2027-01-28', '2027-03-01'],
    [],
    [`Kurumlar ${UNPAID}`],
  ],
  ['no payment at all', 'LTD', [...VAT, CORPORATE], [], [], []],
  // Who notes this one tax alone may have paid all others.
  [
    'the corporate return, and nothing of VAT',
    'LTD',
    [...VAT, QUARTER],
    ['2027-02-17'],
    [],
    [`Kurumlar ${UNFILED}`],
  ],
  ['half of the income tax', PERSON, [INCOME], ['2027-03-31'], [], [`Gelir ${UNPAID}`]],
  ['VAT that was planned', 'LTD', VAT, ['2026-12-28', '2027-03-01'], ['2027-01-28'], [`KDV ${UNPAID}`]],
  ['half of its corporate tax', 'LTD', [CORPORATE], ['2027-04-30'], ['2027-04-30'], [`Kurumlar ${UNPAID}`]],
  [
    'provisional tax that the annual return may have taken off',
    PERSON,
    [...VAT, QUARTER, INCOME],
    ['2026-12-28', '2027-01-28', '2027-03-01', '2027-03-31'],
    [],
    ['Geçici vergisi ödendi mi', `Gelir ${UNPAID}`],
  ],
  ['the income tax return', PERSON, [QUARTER], [], [], [`Gelir ${UNFILED}`]],
  ['the corporate return', 'LTD', [QUARTER], [], [], [`Kurumlar ${UNFILED}`]],
  ['the corporate return of who records VAT alone', 'LTD', VAT, [], [], []],
])('a company’s other taxes tell that it forgot %s', async (_, companyType, filed, paid, planned, told) => {
  const { core, owner, repo } = await office();
  core.setNow('2027-09-10T09:00:00.000Z');
  const card = { code: 'BORA', name: 'Bora', companyType } as const;
  const { id: companyId } = await owner.call('companies.create', card);
  const titles = {
    kdv1: 'KDV',
    gecici: 'Geçici vergi',
    kurumlar: 'Kurumlar vergisi',
    diger: 'Gelir vergisi 1. taksit',
  };
  for (const [kind, periodLabel, day] of filed) {
    const note = kind === 'diger' ? 'Yıllık gelir vergisi' : null;
    const record = { companyId, kind, periodLabel, filedAt: day, note, status: 'verildi' } as const;
    await owner.call('beyanname.kaydet', { ...record, totals: { odenecekMinor: 8_000_00 } });
    if (![...paid, ...planned].includes(day)) continue;
    // A half is paid for income tax, and where a day is listed as both paid and planned. In the
    // latter case one payment of 4.000 is created and settled, and the other 4.000 of the tax are
    // nowhere on record.
    const isHalf = kind === 'diger' || (paid.includes(day) && planned.includes(day));
    const amountMinor = isHalf ? 4_000_00 : 8_000_00;
    const fields = { companyId, kind: 'odeme', source: 'vergi', title: titles[kind], dueDate: day } as const;
    const payment = await owner.call('cashflowItems.create', { ...fields, amountMinor });
    if (paid.includes(day))
      await owner.call('cashflowItems.setStatus', { ...payment, status: 'gerceklesti', settledOn: day });
  }
  scanTaxCalendarAlerts(repo, '2027-09-10');
  // Joins the tax and the ending of each title that matches, such as “Kurumlar vergisi ödenmemiş”.
  // Alerts about other taxes don't match and drop out, so the list compares only what a case
  // speaks of.
  const alerts = listUnresolvedAlerts(repo.db, ['vade']).flatMap(
    ({ title }) =>
      /(Gelir|Kurumlar|KDV|Geçici).* (vergisi ödenmemiş|vergisi ödendi mi|beyannamesi kayıtlı değil)/
        .exec(title)
        ?.slice(1)
        .join(' ') ?? [],
  );
  expect(alerts).toEqual(told);
});

// The client came on 10 January 2027, and the return for 2026 is due at the end of April. It is
// missed only if something shows that the company existed in 2026: a VAT return for December or
// books of that year.
test.each([
  ['began in January', 2027, '2027-01', 0],
  ['was taken over in January', 2027, '2026-12', 1],
  ['was taken over later, with its books', 2026, '2027-01', 1],
])('of who %s, last year’s corporate return is missing or not', async (_, year, periodLabel, told) => {
  const { core, owner, repo } = await office();
  core.setNow('2027-01-11T09:00:00.000Z');
  const card = { code: 'BORA', name: 'Bora', companyType: 'LTD' } as const;
  const { id: companyId } = await owner.call('companies.create', card);
  await owner.call('periods.create', { companyId, year, interimMonths: 12 });
  const { id: clientId } = await owner.call('ofis.mukellefKaydet', { companyId, startedOn: '2027-01-10' });
  await owner.call('ofis.yukumlulukKaydet', { companyId, clientId, taxType: 'Kurumlar vergisi' });
  core.setNow('2027-03-01T09:00:00.000Z');
  const filed = { companyId, kind: 'kdv1', periodLabel, status: 'verildi', filedAt: '2027-03-01' } as const;
  await owner.call('beyanname.kaydet', { ...filed, totals: { odenecekMinor: 8_000_00 } });
  scanTaxCalendarAlerts(repo, '2027-05-05');
  const alerts = listUnresolvedAlerts(repo.db, ['vade']).filter(({ title }) =>
    /Kurumlar.* beyannamesi kayıtlı değil/.test(title),
  );
  expect(alerts).toHaveLength(told);
});

// The client came on 1 September. A VAT return for September shows that the company was active
// then, so its withholding return of that month is missed. If withholding was declared for the
// third quarter, September is contained in it and nothing is missing.
test.each([
  ['the first month’s withholding return is missed once its VAT is declared', [], [/Muhtasar.*Eylül 2026/]],
  ['no return before him is missed once his quarter’s withheld tax is declared', ['muhtasar'], []],
] as const)('of a new client %s', async (_, ofQuarter, expected) => {
  const { core, owner, repo } = await office();
  core.setNow('2026-09-14T09:00:00.000Z');
  const card = { code: 'BORA', name: 'Bora', companyType: 'LTD' } as const;
  const { id: companyId } = await owner.call('companies.create', card);
  await owner.call('periods.create', { companyId, year: 2026, interimMonths: 12 });
  const { id: clientId } = await owner.call('ofis.mukellefKaydet', { companyId, startedOn: '2026-09-01' });
  for (const taxType of ['KDV', 'Muhtasar'])
    await owner.call('ofis.yukumlulukKaydet', { companyId, clientId, taxType });
  core.setNow('2026-10-20T09:00:00.000Z');
  const filed = {
    companyId,
    status: 'verildi',
    filedAt: '2026-10-20',
    totals: { odenecekMinor: 8_00 },
  } as const;
  await owner.call('beyanname.kaydet', { ...filed, kind: 'kdv1', periodLabel: '2026-09' });
  // The list holds the kinds that are declared by quarter. In the first case it is empty, so only
  // September's VAT is on record.
  for (const kind of ofQuarter)
    await owner.call('beyanname.kaydet', { ...filed, kind, periodLabel: '2026-Q3' });
  scanTaxCalendarAlerts(repo, '2026-10-27');
  const missed = listUnresolvedAlerts(repo.db, ['vade']).filter(({ title }) =>
    title.includes('kayıtlı değil'),
  );
  expect(missed.map(({ title }) => title)).toEqual(expected.map((title) => expect.stringMatching(title)));
});

// Both September's VAT and the third quarter's provisional return concern time before the client
// came and fall due after it. Only the provisional one is told; the VAT he has filed starts with
// October.
test('who came on 1 October misses the third quarter’s provisional return, not September’s VAT', async () => {
  const { core, owner, repo } = await office();
  core.setNow('2026-10-02T09:00:00.000Z');
  const card = { code: 'BORA', name: 'Bora', companyType: 'LTD' } as const;
  const { id: companyId } = await owner.call('companies.create', card);
  await owner.call('periods.create', { companyId, year: 2026, interimMonths: 12 });
  const { id: clientId } = await owner.call('ofis.mukellefKaydet', { companyId, startedOn: '2026-10-01' });
  for (const taxType of ['KDV', 'Geçici vergi'])
    await owner.call('ofis.yukumlulukKaydet', { companyId, clientId, taxType });
  core.setNow('2026-11-22T09:00:00.000Z');
  const filed = { companyId, kind: 'kdv1', status: 'verildi', filedAt: '2026-11-22' } as const;
  await owner.call('beyanname.kaydet', { ...filed, periodLabel: '2026-10', totals: { odenecekMinor: 8_00 } });
  scanTaxCalendarAlerts(repo, '2026-11-25');
  const missed = listUnresolvedAlerts(repo.db, ['vade']).filter(({ title }) => title.includes(UNFILED));
  expect(missed.map(({ title }) => title)).toEqual([expect.stringMatching(/Geçici.*2026 Ç3/)]);
});

test.each<[string, [string, number, string][], string | null]>([
  [
    'with the bare slip',
    [['Ekim KDV', 90_791, '2027-02-15']],
    '2 ay 16 gün geç ödendi; gecikme zammı (yaklaşık 8.436,00 ₺)',
  ],
  [
    'as the office has noted',
    [['', 90_791, '2027-02-15']],
    '2 ay 16 gün geç ödendi; gecikme zammı (yaklaşık 8.436,00 ₺)',
  ],
  ['with its surcharge', [['Ekim KDV', 99_301, '2027-02-15']], null],
  [
    'and the surcharge the day after',
    [
      ['Ekim KDV', 90_791, '2027-02-15'],
      ['KDV gecikme zammı', 8_436, '2027-02-16'],
    ],
    null,
  ],
  [
    'by half',
    [
      ['Ekim KDV', 45_791, '2026-11-30'],
      ['Ekim KDV kalanı', 45_000, '2027-02-15'],
    ],
    '(yaklaşık 4.143,86 ₺)',
  ],
  ['two days after its last one', [['Ekim KDV', 90_791, '2026-12-02']], null],
])('VAT that was paid late %s is told with what its surcharge lacks', async (_, payments, told) => {
  const { core, owner, companyId, repo } = await office();
  core.setNow('2026-11-27T09:00:00.000Z');
  const filed = {
    companyId,
    kind: 'kdv1',
    periodLabel: '2026-10',
    status: 'verildi',
    filedAt: '2026-11-26',
  } as const;
  await owner.call('beyanname.kaydet', { ...filed, totals: { odenecekMinor: 90_000_00 } });
  const { id: clientId } = await owner.call('ofis.mukellefKaydet', { companyId });
  await owner.call('ofis.yukumlulukKaydet', { companyId, clientId, taxType: 'KDV' });
  const { candidates } = await owner.call('ofis.donemIsleri', { to: '2026-11-30' });
  // The candidates were read in November, while the deadline was still ahead, and are used only
  // after the clock has moved to February. The title is matched from its start to leave out the
  // second VAT return.
  const october = candidates.filter(({ title }) => title.startsWith('KDV') && title.includes('Ekim 2026'));
  core.setNow('2027-02-20T09:00:00.000Z');
  for (const [title, lira, day] of payments) {
    const amountMinor = lira * 100;
    // A payment with a title is a cash-flow item. An empty title means that the office notes the
    // payment on a work item instead, which takes the other path below.
    if (title) {
      const fields = { companyId, kind: 'odeme', source: 'vergi', title, dueDate: day } as const;
      const payment = await owner.call('cashflowItems.create', { ...fields, amountMinor });
      await owner.call('cashflowItems.setStatus', { ...payment, status: 'gerceklesti', settledOn: day });
      continue;
    }
    const { items } = await owner.call('ofis.takvimdenIsOlustur', { items: october });
    const sent = { companyId, workItemId: items[0]?.id ?? '', sentOn: '2026-11-26', officialRef: 'T-1' };
    const paid = { paidOn: day, paidMinor: amountMinor, evidenceRef: 'Dekont' };
    await owner.call('ofis.beyanKaydet', { ...sent, ...paid, state: 'odendi', accrualMinor: amountMinor });
  }
  scanTaxCalendarAlerts(repo, '2027-02-20');
  const alerts = listUnresolvedAlerts(repo.db, ['vade']).filter(({ title }) => title.includes('geç ödenmiş'));
  const { overpaid } = await owner.call('uyum.takvim', { companyId });
  const { leftOut } = await owner.call('ofis.donemIsleri', {});
  const { items: works } = await owner.call('ofis.donemIsleri', { from: '2026-11-01' });
  // As much of the tax stays open as the payment lacked.
  expect(works.map(({ openMinor }) => openMinor)).toEqual(
    payments.some(([title]) => !title) ? [8_436_00] : [],
  );
  const plan = JSON.stringify(await owner.call('cashPlan.get', { companyId }));
  expect(plan.includes('geç ödendi')).toBe(told !== null);
  const text = expect.stringContaining(told ?? '');
  // The alert and the calendar each tell it once or not at all. The work list and the cash plan
  // are held to the same condition, so no screen can stay silent alone.
  expect([alerts.map(({ body }) => body), overpaid]).toEqual(told ? [[text], [text]] : [[], []]);
  expect(leftOut.some((note) => note.includes('geç ödendi'))).toBe(told !== null);
});

// The payment was planned for the due day and merely marked as paid on 14 December. The planned
// day is taken as the real one, since people often tick off payments later; nothing may be said of
// a surcharge.
test('a tax that was planned in time and is marked as paid two weeks later isn’t told as late', async () => {
  const { core, owner, companyId } = await office();
  core.setNow('2026-12-14T09:00:00.000Z');
  const filed = { companyId, kind: 'kdv1', periodLabel: '2026-10', status: 'verildi' } as const;
  const totals = { odenecekMinor: 90_000_00 };
  await owner.call('beyanname.kaydet', { ...filed, filedAt: '2026-11-26', totals });
  const planned = {
    companyId,
    kind: 'odeme',
    source: 'vergi',
    title: 'Ekim KDV',
    dueDate: '2026-11-30',
  } as const;
  const payment = await owner.call('cashflowItems.create', { ...planned, amountMinor: 90_791_00 });
  await owner.call('cashflowItems.setStatus', { ...payment, status: 'gerceklesti', settledOn: '2026-12-14' });
  expect((await owner.call('uyum.takvim', { companyId })).overpaid).toEqual([]);
});

// “3. dönem” can be the third quarter or the third month. The return on file decides: the same
// title has to pay 2026-Q3 in October and 2026-03 in April.
test.each([
  ['2026-Q3', '2026-10-26', 10],
  ['2026-03', '2026-04-27', 4],
])('“Muhtasar 2026/3. dönem” pays the return of %s', async (periodLabel, day, month) => {
  const { core, owner, companyId } = await office();
  core.setNow(`${day}T09:00:00.000Z`);
  const filed = { companyId, kind: 'muhtasar', periodLabel, status: 'verildi', filedAt: day } as const;
  await owner.call('beyanname.kaydet', { ...filed, totals: { odenecekMinor: 7_200_00 } });
  const fields = { companyId, kind: 'odeme', title: 'Muhtasar 2026/3. dönem', dueDate: day } as const;
  const payment = await owner.call('cashflowItems.create', { ...fields, amountMinor: 7_200_00 });
  await owner.call('cashflowItems.setStatus', { ...payment, status: 'gerceklesti', settledOn: day });
  const { items } = await owner.call('uyum.takvim', { companyId, taxType: 'Muhtasar', month });
  expect(items.map(({ unplannedMinor }) => unplannedMinor)).toEqual([0]);
});

// December's return is filed in 2027, for which no exact stamp duty is known here, so a margin has
// to do. 1.011,10 above the tax is accepted as duty, 2.011,10 is told as too much.
test.each([
  [62_245.6, 0],
  [63_245.6, 1],
])(
  'before the year’s stamp duties are out, %d paid for 61.234,50 of VAT is told %d times',
  async (lira, times) => {
    const { core, owner, companyId } = await office();
    core.setNow('2027-01-28T09:00:00.000Z');
    const filed = {
      companyId,
      kind: 'kdv1',
      periodLabel: '2026-12',
      status: 'verildi',
      filedAt: '2027-01-25',
    } as const;
    await owner.call('beyanname.kaydet', { ...filed, totals: { odenecekMinor: 61_234_50 } });
    const fields = {
      companyId,
      kind: 'odeme',
      source: 'vergi',
      title: 'Aralık KDV',
      dueDate: '2027-01-28',
    } as const;
    const payment = await owner.call('cashflowItems.create', {
      ...fields,
      amountMinor: Math.round(lira * 100),
    });
    await owner.call('cashflowItems.setStatus', {
      ...payment,
      status: 'gerceklesti',
      settledOn: '2027-01-28',
    });
    expect((await owner.call('uyum.takvim', { companyId })).overpaid).toHaveLength(times);
  },
);

// Three returns of 6.100,00 are paid with 7.039,70 each, and the titles name no month. Each
// payment has to find a return of its own, even if two or three are made on one day; only a fourth
// has none left and counts as paid twice.
test.each([
  ['two months on one day', ['2026-10-26', '2026-12-28', '2026-12-28'], []],
  ['all on one day', ['2026-12-28', '2026-12-28', '2026-12-28'], []],
  ['one more than there are months', ['2026-10-26', '2026-11-26', '2026-12-28', '2026-12-28'], ['iki kez']],
])('equal withheld taxes pay each a return of their own: %s', async (_, days, told) => {
  const { core, owner, companyId } = await office();
  core.setNow('2026-12-28T09:00:00.000Z');
  for (const [periodLabel, filedAt] of [
    ['2026-09', '2026-10-24'],
    ['2026-10', '2026-11-24'],
    ['2026-11', '2026-12-24'],
  ] as const) {
    const filed = { companyId, kind: 'muhtasar', periodLabel, status: 'verildi', filedAt } as const;
    await owner.call('beyanname.kaydet', { ...filed, totals: { odenecekMinor: 6_100_00 } });
  }
  for (const dueDate of days) {
    const fields = { companyId, kind: 'odeme', source: 'vergi', title: 'Kira stopajı', dueDate } as const;
    const payment = await owner.call('cashflowItems.create', { ...fields, amountMinor: 7_039_70 });
    await owner.call('cashflowItems.setStatus', { ...payment, status: 'gerceklesti', settledOn: dueDate });
  }
  const { items, overpaid } = await owner.call('uyum.takvim', { companyId, taxType: 'Muhtasar' });
  expect(items.flatMap(({ filed, unplannedMinor }) => (filed.length ? unplannedMinor : []))).toEqual([
    0, 0, 0,
  ]);
  // Payments of 28 December for earlier months are late and are told as such. These notes are set
  // aside, as this case is about double payment alone.
  const tooMuch = overpaid.filter((text) => !text.includes('geç ödendi'));
  expect(tooMuch).toEqual(told.map((text) => expect.stringContaining(text)));
});

// October's and November's VAT, 6.100 each, are paid on the same day, so October's is 28 days
// late. Nothing tells which payment belongs to which month.
test('of two months’ VAT paid on one day either payment may hold the surcharge', async () => {
  const { core, owner, companyId } = await office();
  core.setNow('2026-12-28T09:00:00.000Z');
  for (const [periodLabel, filedAt] of [
    ['2026-10', '2026-11-24'],
    ['2026-11', '2026-12-24'],
  ] as const) {
    const filed = { companyId, kind: 'kdv1', periodLabel, status: 'verildi', filedAt } as const;
    await owner.call('beyanname.kaydet', { ...filed, totals: { odenecekMinor: 6_100_00 } });
  }
  const dueDate = '2026-12-28';
  // 6.891 is the tax with its duty of 791, and 7.117 is 226 more. At 3,7 percent a month 28 days
  // cost about 211, so the larger payment must be taken for October whatever the order, and
  // neither a missing surcharge nor an excess is told.
  for (const amountMinor of [6_891_00, 7_117_00]) {
    const fields = { companyId, kind: 'odeme', source: 'vergi', title: 'KDV', dueDate, amountMinor } as const;
    const payment = await owner.call('cashflowItems.create', fields);
    await owner.call('cashflowItems.setStatus', { ...payment, status: 'gerceklesti', settledOn: dueDate });
  }
  expect((await owner.call('uyum.takvim', { companyId })).overpaid).toEqual([]);
});

// Each half is 20.000. Paying the second half early is fine, paying it twice is told as such. If
// the first half is paid twice and then the second, or the whole and then a half, 20.000 are too
// much.
test.each([
  [
    'its halves',
    [
      ['1. taksit', '2026-03-31', 20_000],
      ['2. taksit', '2026-07-31', 20_000],
    ],
    [],
  ],
  [
    'the second half twice in May',
    [
      ['1. taksit', '2026-03-31', 20_000],
      ['2. taksit', '2026-05-04', 20_000],
      ['2. taksit', '2026-05-20', 20_000],
    ],
    ['iki kez'],
  ],
  [
    'the first half twice, then the second',
    [
      ['1. taksit', '2026-03-31', 20_000],
      ['1. taksit', '2026-04-02', 20_000],
      ['2. taksit', '2026-07-31', 20_000],
    ],
    ['20.000,00 ₺ fazla'],
  ],
  [
    'the whole, then the second half',
    [
      ['', '2026-03-31', 40_000],
      ['2. taksit', '2026-07-31', 20_000],
    ],
    ['20.000,00 ₺ fazla'],
  ],
] as const)('of a year’s income tax of 40.000 somebody has paid %s', async (_, payments, told) => {
  const { core, owner } = await office();
  const person = { code: 'ECE', name: 'Ece Su', companyType: 'SAHIS' } as const;
  const { id: companyId } = await owner.call('companies.create', person);
  const filed = { companyId, kind: 'diger', note: 'Yıllık gelir vergisi', periodLabel: '2025' } as const;
  core.setNow('2026-03-20T09:00:00.000Z');
  const totals = { odenecekMinor: 40_000_00 };
  await owner.call('beyanname.kaydet', { ...filed, status: 'verildi', filedAt: '2026-03-20', totals });
  for (const [part, dueDate, lira] of payments) {
    const fields = {
      companyId,
      kind: 'odeme',
      source: 'vergi',
      title: `Gelir vergisi ${part}`,
      dueDate,
    } as const;
    // Each payment is entered on its own day, so that the later ones meet what has already been
    // paid.
    core.setNow(`${dueDate}T09:00:00.000Z`);
    const payment = await owner.call('cashflowItems.create', { ...fields, amountMinor: lira * 100 });
    await owner.call('cashflowItems.setStatus', { ...payment, status: 'gerceklesti', settledOn: dueDate });
  }
  const { overpaid } = await owner.call('uyum.takvim', { companyId });
  expect(overpaid).toEqual(told.map((text) => expect.stringContaining(text)));
});

// February asks for 30.000, 6.000 and 8.000. “KDV” over 36.000 pays both VAT returns, also with
// 791 of duty for each, and 44.000 for the month pays all three. 36.500 makes no sum of returns:
// it pays the first alone, so 6.500 are too much and the 6.000 stay owed.
test.each([
  ['KDV', [36_000], [0, 0, 8_000], []],
  ['KDV', [36_000 + 2 * 791], [0, 0, 8_000], []],
  ['2 No.lu KDV', [36_000], [0, 0, 8_000], []],
  ['Şubat KDV', [44_000], [0, 0, 0], []],
  ['KDV', [30_000], [0, 6_000, 8_000], []],
  ['KDV', [36_500], [0, 6_000, 8_000], ['6.500,00 ₺ fazla']],
  ['KDV', [36_000, 36_000], [0, 0, 8_000], ['36.000,00 ₺ fazla']],
])('“%s” of %j pays the returns of its month that it makes up', async (title, payments, left, told) => {
  const { core, owner, companyId } = await office();
  core.setNow('2026-03-30T09:00:00.000Z');
  const asked = { kdv1: 30_000, kdv2: 6_000, muhtasar: 8_000 } as const;
  for (const kind of ['kdv1', 'kdv2', 'muhtasar'] as const) {
    const filed = {
      companyId,
      kind,
      periodLabel: '2026-02',
      status: 'verildi',
      filedAt: '2026-03-24',
    } as const;
    await owner.call('beyanname.kaydet', { ...filed, totals: { odenecekMinor: asked[kind] * 100 } });
  }
  for (const lira of payments) {
    const dueDate = '2026-03-26';
    const fields = { companyId, kind: 'odeme', source: 'vergi', title, dueDate } as const;
    const payment = await owner.call('cashflowItems.create', { ...fields, amountMinor: lira * 100 });
    await owner.call('cashflowItems.setStatus', { ...payment, status: 'gerceklesti', settledOn: dueDate });
  }
  const { items, overpaid } = await owner.call('uyum.takvim', { companyId, month: 3 });
  // Picks the three taxes by name in the order of the expected amounts. The period is checked as
  // well, because March can also hold the row of another month.
  const unpaid = ['KDV', 'KDV 2', 'Muhtasar'].map(
    (tax) =>
      items.find(({ taxType, periodLabel }) => taxType === tax && periodLabel === '2026-02')?.unplannedMinor,
  );
  expect(unpaid).toEqual(left.map((lira) => lira * 100));
  expect(overpaid).toEqual(told.map((text) => expect.stringContaining(text)));
});

// October's 8.000 were paid twice with 8.791. What came back or was set off against November is
// deducted: 5.000 back leave 3.791. A refund of 50.000 is far more than was paid too much, so it
// must be for something else and deducts nothing.
test.each<[string, ['odeme' | 'tahsilat', string, number] | null, string | null]>([
  ['nothing', null, '8.791,00'],
  ['the tax office paid it back', ['tahsilat', 'Ekim KDV iadesi', 8_791_00], null],
  ['a part came back', ['tahsilat', 'Fazla ödenen KDV iadesi', 5_000_00], '3.791,00'],
  ['another tax was paid with it', ['odeme', 'Kasım KDV (Ekim fazlasından mahsup)', 8_791_00], null],
  ['VAT of exports was refunded', ['tahsilat', 'Ekim KDV iadesi', 50_000_00], '8.791,00'],
])('of VAT that was paid twice, once %s, so much is too much', async (_, credit, left) => {
  const { core, owner, companyId } = await office();
  core.setNow('2027-01-15T09:00:00.000Z');
  const filed = { companyId, kind: 'kdv1', periodLabel: '2026-10', status: 'verildi' } as const;
  await owner.call('beyanname.kaydet', {
    ...filed,
    filedAt: '2026-11-25',
    totals: { odenecekMinor: 8_000_00 },
  });
  // Money in and money out go through the same steps, but only an outgoing payment gets the source
  // 'vergi'. The parameters are in the order of the case's tuple, so that it can be spread into
  // the call.
  const settle = async (kind: 'odeme' | 'tahsilat', title: string, amountMinor: number, dueDate: string) => {
    const source = kind === 'odeme' ? 'vergi' : 'manuel';
    const fields = {
      companyId,
      kind,
      source,
      title,
      counterparty: 'Vergi dairesi',
      amountMinor,
      dueDate,
    } as const;
    const item = await owner.call('cashflowItems.create', fields);
    await owner.call('cashflowItems.setStatus', {
      ...item,
      status: 'gerceklesti',
      settledOn: dueDate,
      reason: null,
    });
  };
  for (const day of ['2026-11-25', '2026-11-27']) await settle('odeme', 'Ekim KDV', 8_791_00, day);
  if (credit) await settle(...credit, '2027-01-15');
  const { overpaid } = await owner.call('uyum.takvim', { companyId, year: 2026 });
  // Reads the amount out of the text. A text without an amount would give undefined and fail, and
  // no text at all gives the empty list that a null in the case stands for.
  expect(overpaid.map((text) => /([\d.,]+) ₺ fazla/.exec(text)?.[1])).toEqual(left ? [left] : []);
});

// The payment stays on record as made, and only the bank statement shows that the money returned a
// day later. The declared 9.000 are then owed again, without the 791 of duty that were in the
// payment.
test('a tax whose payment the bank sent back is owed, and alerted, until it is paid anew', async () => {
  const { core, owner, companyId, repo } = await office();
  core.setNow('2026-12-03T09:00:00.000Z');
  const filed = { companyId, kind: 'kdv1', periodLabel: '2026-10', status: 'verildi' } as const;
  const totals = { odenecekMinor: 9_000_00 };
  await owner.call('beyanname.kaydet', { ...filed, filedAt: '2026-11-24', totals });
  const pay = async (day: string) => {
    const fields = { companyId, kind: 'odeme', source: 'vergi', title: 'Ekim KDV', dueDate: day } as const;
    const item = await owner.call('cashflowItems.create', { ...fields, amountMinor: 9_791_00 });
    await owner.call('cashflowItems.setStatus', {
      ...item,
      status: 'gerceklesti',
      settledOn: day,
      reason: null,
    });
  };
  await pay('2026-11-26');
  const bank = await owner.call('banks.create', { name: 'Kuzey', shortName: 'Kuzey', branch: 'Merkez' });
  const account = { companyId, bankId: bank.id, label: 'Vadesiz', currency: 'TRY' };
  const { id: bankAccountId } = await owner.call('bankAccounts.create', account);
  const owed = async () => {
    const { items } = await owner.call('uyum.takvim', { companyId, taxType: 'KDV', month: 11 });
    scanTaxCalendarAlerts(repo, '2026-12-03');
    const told = listUnresolvedAlerts(repo.db, ['vade']).filter(({ body }) => body?.includes('geri gelmiş'));
    return [items.find(({ periodLabel }) => periodLabel === '2026-10')?.unplannedMinor, told.length];
  };
  expect(await owed()).toEqual([0, 0]);
  // Puts these lines in place of a file chosen by the user. Opening the import reads them and
  // hands back a token, and only applying that token stores the movements, so the calendar changes
  // no sooner.
  pickLines(core, [
    'Tarih;Açıklama;Tutar;Bakiye',
    '26.11.2026;GİB VERGİ TAHSİLATI KDV 2026/10;-9791;100000',
    '27.11.2026;GİB VERGİ TAHSİLATI KDV 2026/10 İPTAL;9791;109791',
  ]);
  const picked = await owner.call('statementImport.open', {});
  const token = picked.status === 'ok' ? picked.token : '';
  await owner.call('statementImport.apply', { companyId, bankAccountId, token });
  // The tax is open again, and one alert says that the payment came back. A new payment of 2
  // December closes both, although the returned pair stays in the statement.
  expect(await owed()).toEqual([9_000_00, 1]);
  await pay('2026-12-02');
  expect(await owed()).toEqual([0, 0]);
});

// A movement on the account can stand for a payment that nobody recorded, provided its text names
// the tax and period and its amount fits. 6.000 or a payment of withheld tax doesn't, so October
// is alerted. A payment that is merely planned changes nothing.
test.each<[string, number, number, 'planned'?]>([
  ['VERGİ TAHSİLATI KDV 10/2026', 7_000, 0],
  ['VERGİ TAHSİLATI KDV 10/2026', 7_000, 0, 'planned'],
  ['VERGİ TAHSİLATI KDV 10/2026', 6_000, 1],
  ['VERGİ TAHSİLATI MUHTASAR 10/2026', 7_000, 1],
])(
  'a VAT of 7.000 beside the movement “%s” of %i is alerted as unpaid: %i',
  async (text, lira, alerts, planned) => {
    const { core, owner, companyId, repo } = await office();
    core.setNow('2027-01-05T09:00:00.000Z');
    for (const [periodLabel, filedAt, odenecekMinor] of [
      ['2026-09', '2026-10-24', 5_000_00],
      ['2026-10', '2026-11-24', 7_000_00],
    ] as const) {
      const filed = { companyId, kind: 'kdv1', periodLabel, status: 'verildi' } as const;
      await owner.call('beyanname.kaydet', { ...filed, filedAt, totals: { odenecekMinor } });
    }
    const fields = { companyId, kind: 'odeme', title: 'Eylül KDV', dueDate: '2026-10-26' } as const;
    // September is recorded as paid, so that the company counts as one that records its payments.
    // Otherwise October's missing payment would give no reason for an alert.
    const item = await owner.call('cashflowItems.create', { ...fields, amountMinor: 5_000_00 });
    await owner.call('cashflowItems.setStatus', {
      ...item,
      status: 'gerceklesti',
      settledOn: '2026-10-26',
      reason: null,
    });
    if (planned) {
      const plan = { ...fields, source: 'vergi', title: 'Ekim KDV', dueDate: '2026-11-30' } as const;
      await owner.call('cashflowItems.create', { ...plan, amountMinor: 7_000_00 });
    }
    const bank = await owner.call('banks.create', { name: 'Kuzey', shortName: 'Kuzey', branch: 'Merkez' });
    const account = { companyId, bankId: bank.id, label: 'Vadesiz', currency: 'TRY' };
    const { id: bankAccountId } = await owner.call('bankAccounts.create', account);
    pickLines(core, [
      'Tarih;Açıklama;Tutar;Bakiye',
      `26.11.2026;${text};-${lira};100000`,
      '27.11.2026;FAİZ;10;100010',
    ]);
    const picked = await owner.call('statementImport.open', {});
    const token = picked.status === 'ok' ? picked.token : '';
    await owner.call('statementImport.apply', { companyId, bankAccountId, token });
    scanTaxCalendarAlerts(repo, '2027-01-05');
    const told = listUnresolvedAlerts(repo.db, ['vade']).filter(({ title }) => title.includes('ödenmemiş'));
    expect(told).toHaveLength(alerts);
  },
);

/**
 * The amounts rise by one lira from month to month, as do the returns declared below. Equal sums
 * would let a movement pass for any of the three.
 */
const [SEPTEMBER, OCTOBER, NOVEMBER] = [
  '26.10.2026;VERGİ TAHSİLATI KDV 09/2026;-7000',
  '26.11.2026;VERGİ TAHSİLATI KDV 10/2026;-7001',
  '28.12.2026;VERGİ TAHSİLATI KDV 11/2026;-7002',
];

// None of the payments is recorded, so only the statement can show them. November's 7.002 are owed
// unless its movement is there, but an alert needs more: the statement has to reach beyond the due
// day. One that ends in November proves nothing, and 9.000 paid without a name on the due day may
// contain the tax.
test.each<[string, string[], owedLira: number, alerts: number]>([
  ['all', [SEPTEMBER, OCTOBER, NOVEMBER], 0, 0],
  ['all but November’s', [SEPTEMBER, OCTOBER, '29.12.2026;FAİZ;10'], 7_002, 1],
  ['those until November alone', [SEPTEMBER, OCTOBER], 7_002, 0],
  [
    'November’s, which came back',
    [SEPTEMBER, OCTOBER, NOVEMBER, '29.12.2026;KDV 11/2026 İPTAL;7002'],
    7_002,
    1,
  ],
  ['November’s with another tax', [SEPTEMBER, OCTOBER, '28.12.2026;VERGİ TAHSİLATI;-9000'], 7_002, 0],
])(
  'of three months’ VAT that nobody has recorded a bank statement shows %s',
  async (_, lines, owedLira, alerts) => {
    const { core, owner, companyId, repo } = await office();
    core.setNow('2027-01-05T09:00:00.000Z');
    await owner.call('ofis.mukellefKaydet', { companyId, startedOn: '2026-01-01' });
    for (const [index, [periodLabel, filedAt]] of [
      ['2026-09', '2026-10-24'] as const,
      ['2026-10', '2026-11-24'] as const,
      ['2026-11', '2026-12-24'] as const,
    ].entries()) {
      const filed = { companyId, kind: 'kdv1', periodLabel, status: 'verildi', filedAt } as const;
      // The index raises the tax to 7.000, 7.001 and 7.002 lira, the same sums as in the three
      // movements above.
      await owner.call('beyanname.kaydet', { ...filed, totals: { odenecekMinor: 7_000_00 + index * 1_00 } });
    }
    const bank = await owner.call('banks.create', { name: 'Kuzey', shortName: 'Kuzey', branch: 'Merkez' });
    const account = { companyId, bankId: bank.id, label: 'Vadesiz', currency: 'TRY' };
    const { id: bankAccountId } = await owner.call('bankAccounts.create', account);
    pickLines(core, ['Tarih;Açıklama;Tutar', ...lines]);
    const picked = await owner.call('statementImport.open', {});
    const token = picked.status === 'ok' ? picked.token : '';
    await owner.call('statementImport.apply', { companyId, bankAccountId, token });
    const { items } = await owner.call('uyum.takvim', { companyId, taxType: 'KDV', year: 2026 });
    const { summary } = await owner.call('ofis.donemIsleri', { companyId });
    scanTaxCalendarAlerts(repo, '2027-02-03');
    const told = listUnresolvedAlerts(repo.db, ['vade']).filter(({ title }) => title.includes('ödenmemiş'));
    const owed = items.map(({ unplannedMinor }) => unplannedMinor ?? 0).reduce((a, b) => a + b, 0);
    // The calendar's open sums, the work list's pending tax and the case's figure must agree in
    // lira. The last one comes as text and is turned into a number first.
    expect([owed / 100, Number(summary.pendingTax.value), told.length]).toEqual([owedLira, owedLira, alerts]);
  },
);

/**
 * A movement without its date. Each case puts the day before it, so the same payment can occur
 * twice or late.
 */
const PAID = 'VERGİ TAHSİLATI KDV 10/2026;-41221';

// The tax is 41.221, due on 30 November. Paid on 16 December it is 16 days late, and 813,43 agrees
// with 3,7 percent a month for 16 of 30 days. 42.034,43 holds both tax and surcharge. In the last
// row a second equal sum a month later bears no period, so it may be the next month's tax.
test.each<[string, string[], told: string | null]>([
  ['twice', [`24.11.2026;${PAID}`, `28.11.2026;${PAID}`], 'iki kez ödenmiş görünüyor; 41.221,00'],
  ['twice, and once back', [`24.11.2026;${PAID}`, `28.11.2026;${PAID}`, '10.12.2026;KDV İADESİ;41221'], null],
  ['16 days late', [`16.12.2026;${PAID}`], '16 gün geç ödendi; gecikme zammı (yaklaşık 813,43'],
  ['late, with the surcharge', ['16.12.2026;VERGİ TAHSİLATI KDV 10/2026;-42034,43'], null],
  ['late, the surcharge beside it', [`16.12.2026;${PAID}`, '16.12.2026;KDV 10/2026;-813,43'], null],
  ['with the next month’s equal one', ['28.12.2026;KDV TAHSİLATI;-41221', '29.12.2026;FAİZ;10'], null],
])('of VAT that only a bank statement shows as paid %s is told', async (_, lines, told) => {
  const { core, owner, companyId, repo } = await office();
  core.setNow('2027-01-03T09:00:00.000Z');
  const filed = { companyId, kind: 'kdv1', periodLabel: '2026-10', status: 'verildi' } as const;
  const totals = { odenecekMinor: 41_221_00 };
  await owner.call('beyanname.kaydet', { ...filed, filedAt: '2026-11-21', totals });
  const bank = await owner.call('banks.create', { name: 'Kuzey', shortName: 'Kuzey', branch: 'Merkez' });
  const account = { companyId, bankId: bank.id, label: 'Vadesiz', currency: 'TRY' };
  const { id: bankAccountId } = await owner.call('bankAccounts.create', account);
  // A last movement of 30 December is added to each case, so that the statement covers the whole
  // time in question and silence can't come from its ending too early.
  pickLines(core, ['Tarih;Açıklama;Tutar', ...lines, '30.12.2026;FAİZ;10']);
  const picked = await owner.call('statementImport.open', {});
  const token = picked.status === 'ok' ? picked.token : '';
  await owner.call('statementImport.apply', { companyId, bankAccountId, token });
  scanTaxCalendarAlerts(repo, '2027-01-03');
  const bodies = listUnresolvedAlerts(repo.db, ['vade']).map(({ body }) => body ?? '');
  // Only the two notes that the cases are about are kept. Their bodies are compared, since the
  // amounts and days stand there and not in the titles.
  const found = bodies.filter((body) => /iki kez|geç ödendi/.test(body));
  expect(found).toEqual(told ? [expect.stringContaining(told)] : []);
});
