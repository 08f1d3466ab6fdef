// What the program's own records tell. An incomplete basis gives no value: a part of a sum would read as a fact.
import type { AuditPeriod } from '#engine/denetim/audit/input.ts';
import { count } from '#engine/denetim/audit/toolkit/values.ts';
import { employmentSpan, isEarlierTimeOf } from '#shared/bordro/uygunluk/employment.ts';
import type { Steps } from '#shared/data/steps.ts';
import { daysBetween } from '#shared/dates/iso-date.ts';
import { monthOf, monthRange } from '#shared/dates/months.ts';
import { closableSpan, commonSpan, holdsIn, NEVER } from '#shared/dates/span.ts';
import type { SystemSource } from '#shared/denetim/audit/answers.ts';
import { EKSTRE_KAPSAMA_TOLERANSI_GUN } from '#shared/denetim/audit/method.ts';
import { sumMinor } from '#shared/money/minor.ts';
import { type SourceRef, src } from '#shared/money/source-ref.ts';
import type { Db } from '../../../db/connection.ts';
import { listBankAccounts } from '../../../db/stores/banka/banks.ts';
import { listSgkEmployees, listSgkWorkplaces } from '../../../db/stores/bordro/sgk-staff.ts';
import { type BankStatementRow, listStatementsTouching } from '../../../db/stores/nakit/bank-statements.ts';
import { classifyStatement } from '../../../nakit/flow-classes/classify.ts';

/**
 * Either a value with its source, or the reason shown to the user why there is none; never both.
 */
export type SystemValue =
  { deger: number; kaynak: SystemSource; ayrinti: string; ref: SourceRef } | { neden: string };

type Days = Pick<AuditPeriod, 'startDate' | 'endDate'>;

/**
 * Both end months are included, and a month touched by a single day counts as a whole one.
 */
export const aylar = ({ startDate, endDate }: Days): string[] =>
  monthRange(monthOf(startDate), monthOf(endDate));

/** Of one account's statements that touch the period, the earliest first. */
export function coverageOf(
  statements: readonly Pick<BankStatementRow, 'periodStart' | 'periodEnd'>[],
  { startDate, endDate }: Pick<AuditPeriod, 'startDate' | 'endDate'>,
) {
  // The gap must exceed the tolerance, not just reach it; a distance that can't be told counts as
  // no gap.
  const apart = (from: string, to: string, extra = 0) =>
    (daysBetween(from, to) ?? 0) > EKSTRE_KAPSAMA_TOLERANSI_GUN.value + extra;
  // A statement lacking either date can't prove coverage and is left out. The walk below relies on
  // the rest being in order of their start.
  const [first, ...others] = statements.flatMap(({ periodStart: from, periodEnd: to }) =>
    from && to ? { from, to } : [],
  );
  if (!first) return { covers: false, overlaps: false };
  let [covers, overlaps, end] = [!apart(startDate, first.from), false, first.to];
  for (const { from, to } of others) {
    // A statement that follows directly starts a day after the last one ended: 31 January to 1
    // February is a distance of 1 and no gap, hence the extra day.
    if (apart(end, from, 1)) covers = false;
    const shared = from > startDate ? from : startDate;
    // Only days within the period matter, and a single shared day is allowed: after an end on 31
    // January, a start on the 31st passes while one on the 25th overlaps.
    if ([to, end, endDate].every((last) => shared < last)) overlaps = true;
    // A short statement lying inside a longer one must not pull the reached end back.
    if (to > end) end = to;
  }
  return { covers: covers && !apart(end, endDate), overlaps };
}

/** What customers have paid in, by the statements' lines of the period. */
function* collectionsIn(
  db: Db,
  statements: readonly BankStatementRow[],
  { from, to }: { from: string; to: string },
): Steps<number[]> {
  const amounts: number[] = [];
  for (const statement of statements)
    for (const { line, classification } of yield* classifyStatement(db, statement)) {
      const { txDate, amountMinor } = line;
      const isCollection = amountMinor > 0 && classification.flowClass === 'MUSTERI_TAHSILAT';
      // A statement may run past the period's edges, so each line is checked by its own date.
      if (isCollection && txDate >= from && txDate <= to) amounts.push(amountMinor);
    }
  return amounts;
}

/**
 * The checks run in order and the first that fails gives the reason: no account, a gap, an
 * overlap, collections in foreign currency, no collections. Statements are classified only once
 * coverage is settled.
 */
export function* bankaDegerleri(
  db: Db,
  companyId: string,
  period: Pick<AuditPeriod, 'year' | 'startDate' | 'endDate'>,
): Steps<SystemValue> {
  const { year, startDate: from, endDate: to } = period;
  // Statements in other currencies are kept here for the later check, though only those in TRY are
  // summed.
  const all = listStatementsTouching(db, companyId, { from, to });
  const touching = all.filter(({ currency }) => currency === 'TRY');
  const accounts = listBankAccounts(db, {
    companyIds: [companyId],
    currency: 'TRY',
  }).flatMap(({ id, label, ...account }) => {
    const statements = touching.filter(({ bankAccountId }) => bankAccountId === id);
    // One that was closed since needs statements only for the days on which it was open.
    const open = commonSpan(closableSpan(account), { from, to });
    // An open end falls back to the period's edge. An account closed on 30 June needs no
    // statements for the rest of the year.
    const [startDate, endDate] = [open.from ?? from, open.to ?? to];
    // An account that wasn't open on any day of the period drops out, so its missing statements
    // can't block the total.
    return startDate > endDate
      ? []
      : { label, statements, ...coverageOf(statements, { startDate, endDate }) };
  });
  if (!accounts.length)
    return {
      neden:
        'Şirkete kayıtlı TL banka hesabı yok; banka hesabını ve ekstresini ekleyin ya da tutarı elle girin.',
    };
  const gaps = accounts.filter(({ covers }) => !covers).map(({ label }) => label);
  if (gaps.length)
    return {
      neden: `Banka ekstreleri ${year} dönemini tam kapsamıyor (${gaps.length} hesapta eksik: ${gaps.join(', ')}); eksik ekstreyle toplam düşük çıkacağı için otomatik alınmadı. Eksik ekstreleri yükleyin ya da tutarı elle girin.`,
    };
  const doubled = accounts.filter(({ overlaps }) => overlaps).map(({ label }) => label);
  if (doubled.length)
    return {
      neden: `Banka ekstrelerinin dönemleri birbirine biniyor (${doubled.join(', ')}); aynı hareketler iki kez sayılacağı için otomatik alınmadı. Çakışan ekstreyi arşive alın ya da tutarı elle girin.`,
    };
  const statements = accounts.flatMap((account) => account.statements);
  const amounts = yield* collectionsIn(db, statements, { from, to });
  // These amounts are never added up; a single one is enough to refuse the total, as the TRY
  // accounts alone would tell too little.
  const abroad = yield* collectionsIn(
    db,
    all.filter(({ currency }) => currency !== 'TRY'),
    { from, to },
  );
  if (abroad.length)
    return {
      neden: `Döviz hesaplarına da ${count(abroad.length)} müşteri tahsilatı girmiş; yalnız TL hesapların toplamı düşük kalacağı için otomatik alınmadı. Bütün tahsilatın TL karşılığını elle girin.`,
    };
  const [first, deger] = [statements[0], Number(sumMinor(amounts))];
  // A sum of 0 is given as a reason and not as a value, and so is one too large for a number to
  // hold exactly.
  if (!first || deger <= 0 || !Number.isSafeInteger(deger))
    return {
      neden: `Banka ekstrelerinde ${year} dönemi için müşteri tahsilatı olarak sınıflanan giriş bulunmadı; tutarı elle girin.`,
    };
  // The ref points to the first statement and its label gives the number of all that were summed.
  return {
    deger,
    kaynak: 'banka',
    ayrinti: `Banka ekstrelerinde müşteri tahsilatı olarak sınıflanan ${count(amounts.length)} giriş (kredi, ortak ve virman girişleri hariç; yalnız sistemde kayıtlı TL hesaplar).`,
    ref: src('kayit', first.id, `Banka ekstreleri (${statements.length})`, { table: 'bank_statements' }),
  };
}

/**
 * Averages the insured people over the months of the period. Any record without a hire date stops
 * the calculation, since its months can't be told.
 */
export function calisanDegeri(db: Db, companyId: string, period: Days): SystemValue {
  // An archived workplace passes its status on to its staff, so employmentSpan sees them as
  // archived too. Those without any time of employment are removed by comparing with the shared
  // NEVER constant itself.
  const staff = listSgkWorkplaces(db, companyId, true)
    .flatMap((workplace) =>
      listSgkEmployees(db, workplace.id, true).map((employee) => ({
        ...employee,
        status: workplace.status === 'arsiv' ? workplace.status : employee.status,
      })),
    )
    .filter((employee) => employmentSpan(employee) !== NEVER);
  const [first] = staff;
  if (!first)
    return {
      neden:
        'SGK Teşvik Uygunluğu ekranında çalışan kaydı yok; ortalama çalışan sayısını o ekrandan ekleyin ya da elle girin.',
    };
  // Counted after the filter above, so a record that never held doesn't ask for a date.
  const undated = staff.filter(({ hireDate }) => !hireDate).length;
  if (undated)
    return {
      neden: `${undated} çalışan kaydında işe giriş tarihi yok; ortalama doğru hesaplanamadığı için otomatik alınmadı. Tarihleri tamamlayın ya da elle girin.`,
    };
  const months = aylar(period);
  // Who moved to another workplace or came back within a month has two records in it.
  const records = [...Map.groupBy(staff, ({ code }) => code).values()];
  // Holds one entry for each person in each month, so its length is the sum of the monthly head
  // counts.
  const insured = months.flatMap((month) =>
    records.flatMap((ofCode) => {
      const held = ofCode.filter((employee) => holdsIn(employmentSpan(employee), month));
      // A record gives way when another of the same code takes over in that month; without this a
      // move in mid-June would count twice.
      return held.filter((earlier) => !held.some((now) => isEarlierTimeOf(now, earlier)));
    }),
  );
  // Ten people for 12 months and one for 6 make 126 / 12 = 10.5, which rounds to 11. Months
  // without staff still count in the divisor.
  const deger = Math.round(insured.length / months.length);
  // Rounding can also lead here: one person for 5 of 12 months gives 0.42, so 0.
  if (deger <= 0)
    return {
      neden:
        'SGK çalışan kayıtlarında bu dönemde sigortalı görünen çalışan yok; kayıtlar bu dönemi kapsamıyor olabileceği için "0 çalışan" yazılmadı. Çalışan kayıtlarını tamamlayın ya da elle girin.',
    };
  return {
    deger,
    kaynak: 'bordro',
    ayrinti: `SGK çalışan kayıtlarındaki ${count(staff.length)} kişinin ${months.length} aylık sigortalı sayısı ortalaması.`,
    ref: src('kayit', first.id, `SGK çalışan kayıtları (${staff.length} kişi)`, { table: 'sgk_employees' }),
  };
}
