/*
 * Raises the tax calendar's alerts and resolves those that no longer hold. A scan first announces
 * the coming deadlines, then goes through each company's unfiled returns, overpayments, unpaid
 * premiums, late charges and unpaid taxes. Each step notes the keys of what it found, and the
 * closing loop resolves the watched alerts whose keys were not noted. That loop must therefore
 * stay last, and a new kind of finding has to note its key as well.
 */
import { addDays, daysBetween, localDateIso } from '#shared/dates/iso-date.ts';
import { sumMinor } from '#shared/money/minor.ts';
import { FOUNDING_DAY_PLACE } from '#shared/sirket/periods/company-months.ts';
import { TAX_ATTENTION_DAYS, TAX_CRITICAL_DAYS } from '#shared/takvim/vergi/calendar.ts';
import { missingStatementText, unseenPaymentText } from '#shared/takvim/vergi/missing-statement.ts';
import { formatDate } from '#shared/text/dates.ts';
import { formatMoneyMinor } from '#shared/text/display.ts';
import type { AlertScanner } from '../../bildirim/alert-service.ts';
import { upsertAlert } from '../../bildirim/raise.ts';
import type { RepoContext } from '../../db/history/save.ts';
import { type AlertRow, listWatchedAlerts, resolveAlerts } from '../../db/stores/bildirim/alerts.ts';
import { type CompanyRow, listCompanies } from '../../db/stores/sirket/companies.ts';
import { lateTaxes } from '../../db/stores/takvim/late-taxes.ts';
import { missedPremiums } from '../../db/stores/takvim/missed-premiums.ts';
import { overpaidTaxes, type UnpaidTax, unpaidTaxes } from '../../db/stores/takvim/overpaid-taxes.ts';
import type { TaxDeadlineRow } from '../../db/stores/takvim/tax-calendar.ts';
import { listColleagues } from '../../users/colleagues.ts';
import { owingCompanies, sharedDeadlines } from './deadlines.ts';
import { missedReturns } from './missed.ts';

const TABLE = 'tax_calendar';
/**
 * These endings close the entityId of a company's alert, and the last loop reads them back to
 * choose the resolving text. None may be the tail of another. Changing one leaves stored alerts
 * unrecognised, so they would be resolved as if their day had merely passed.
 */
const MISSED = ' verilmedi';
const OVERPAID = ' fazla';
const UNPAID = ' odenmedi';
const LATE = ' zam';

/** Of one company hears whoever sees it. */
const FOR_ALL = { id: null, sees: null };
/**
 * One alert per deadline and reader: entity d1 gives "d1 u2" for user u2 and "d1 " when it is
 * meant for everyone.
 */
const keyOf = ({ entityId, userId }: Pick<AlertRow, 'entityId' | 'userId'>) => `${entityId} ${userId ?? ''}`;

/**
 * A whole sentence with its own leading space, or nothing, so the body can join it without
 * checking.
 */
const alsoMissing = (later: readonly TaxDeadlineRow[]): string =>
  later.length
    ? ` Sonrakiler de kayıtlı değil: ${later.map(({ title, dueDate }) => `${title} (son günü ${formatDate(dueDate)})`).join(', ')}.`
    : '';

/**
 * Unlike alsoMissing this is a piece from the middle of a sentence: it stands between the amount
 * and the word for its payment, hence no full stop.
 */
const alsoUnpaid = (later: UnpaidTax['later']): string =>
  later.length
    ? ` ve sonrakilerin (${later.map(({ deadline, minor }) => `${deadline.title}: ${formatMoneyMinor(minor, 'TRY')}`).join(', ')})`
    : '';

/** Nothing can be recorded for a closed company. */
const toRecord = ({ status }: CompanyRow): string =>
  status === 'kapali'
    ? ' Şirket kapalı: kaydetmek için Veri > Şirketler ekranından yeniden etkinleştirin.'
    : '';

/**
 * Expects today as an ISO date, since due dates are compared with it as text. Returns the sum of
 * what upsertAlert reports; resolved alerts are not counted.
 */
export function scanTaxCalendarAlerts(repo: RepoContext, today: string): number {
  let opened = 0;
  const companies = listCompanies(repo.db);
  const owing = owingCompanies(repo.db, companies, today);
  const found = sharedDeadlines(repo.db, owing, today, addDays(today, TAX_ATTENTION_DAYS.value));
  // A user without a company list gets no set, and is later asked about without a filter.
  const readers = listColleagues(repo.db).map(({ id, companyIds }) => ({
    id,
    sees: companyIds && new Set(companyIds),
  }));
  // Holds the deadline and reader pairs that still stand in this scan, whether or not their alert
  // was already there.
  const told = new Set<string>();
  for (const { row, openFor, entityId, company } of found) {
    const { title, taxType, dueDate } = row;
    // A difference that can't be worked out counts as today. The list below has words for 0 and 1
    // only, so 2 becomes "2 gün sonra".
    const daysLeft = daysBetween(today, dueDate) ?? 0;
    const when = ['bugün', 'yarın'][daysLeft] ?? `${daysLeft} gün sonra`;
    const day = company
      ? 'Tarih, şirketin kendi hesap döneminden sayıldı.'
      : 'Tarih genel süredir; kesin tarih için GİB takvimini esas alın.';
    // Many companies share a day: each user hears of those that he sees, and is done with it when they are.
    for (const { id: userId, sees } of company ? [FOR_ALL] : readers) {
      const isOpen = openFor(sees ? (id) => sees.has(id) : undefined);
      // Leaving the key out of told is what lets the last loop resolve this reader's earlier
      // alert, while other readers keep theirs.
      if (!isOpen) continue;
      told.add(keyOf({ entityId, userId }));
      opened += upsertAlert(repo, {
        kind: 'vade',
        entityTable: TABLE,
        entityId,
        userId,
        companyId: company?.id ?? null,
        dueDate,
        severity: isOpen === 'evet' && daysLeft <= TAX_CRITICAL_DAYS.value ? 'kritik' : 'uyari',
        title: `Vergi takvimi: ${title} — son gün ${when} (${formatDate(dueDate)})`,
        body: `${taxType} yükümlülüğünün son günü ${formatDate(dueDate)}. Ödeme tutarını biliyorsanız Mevzuat > Takvim > Vergi Takvimi ekranından "Ödeme planına ekle" ile nakit planına işleyin. ${day}`,
      });
    }
  }
  // The company alerts' counterpart of told. It holds the entityId alone, as these alerts are
  // raised without a user.
  const ofCompanies = new Set<string | null>();
  const tellCompany = (
    { id: companyId, name }: CompanyRow,
    { id, dueDate }: TaxDeadlineRow,
    ending: string,
    {
      title,
      ...alert
    }: { severity: 'kritik' | 'uyari'; causes?: string | null; title: string; body: string },
  ) => {
    // The deadline's id, the company's id and the ending together: deadline d1 of company c3 with
    // an unfiled return gives "d1 c3 verilmedi". One deadline can thus carry separate alerts for
    // separate findings.
    const entityId = `${id} ${companyId}${ending}`;
    ofCompanies.add(entityId);
    opened += upsertAlert(repo, {
      ...alert,
      kind: 'vade',
      entityTable: TABLE,
      entityId,
      companyId,
      dueDate,
      title: `${name}: ${title}`,
    });
  };
  // Overpayments are looked for in active companies only; the other company checks use the wider
  // liable list below, which adds closed companies that still owe.
  const active = companies.filter(({ status }) => status === 'aktif');
  // Whoever winds up a company is liable for what it leaves unfiled or unpaid (VUK md. 10).
  const liable = [...active, ...owing.filter(({ status }) => status === 'kapali')];
  for (const missed of missedReturns(repo.db, liable, today)) {
    const { row, company, later, isPerhapsNew, isOfNewcomer, isFirst, isOfPremiums } = missed;
    // The doubtful cases are worded as questions and stay at the lower severity. In the title, a
    // company that is perhaps new outranks the other doubts, and the count of later returns
    // appears only when none of them applies.
    tellCompany(company, row, MISSED, {
      severity: isPerhapsNew || isFirst || isOfPremiums ? 'uyari' : 'kritik',
      // Whoever has read of the first is told of each further one.
      causes: later.map(({ id }) => id).join(' ') || null,
      title: isPerhapsNew
        ? `${row.title} — beyannamesi verilmedi mi, şirket yeni mi kuruldu?`
        : isFirst || isOfPremiums
          ? `${row.title} — beyannamesi verildi mi?`
          : later.length
            ? `${row.title} — bu ve sonraki ${later.length} beyanname kayıtlı değil`
            : `${row.title} — beyannamesi kayıtlı değil`,
      body: `Son günü ${formatDate(row.dueDate)} idi; beyannamesi kayıtlı değil.${alsoMissing(later)}${isFirst ? ' KDV beyannamesi veren işletme bunu kazancı olmasa da verir (GVK md. 85 ve mükerrer md. 120, KVK md. 14 ve 32).' : ''}${isOfPremiums ? ' Vergisi üç ayda bir beyan edilse de çalışanların prim ve hizmet bilgileri her ay bu beyannameyle bildirilir (5510 md. 86).' : ''} Verildiyse Risk ve Uyum > Beyanname Analizi ekranında kaydedin, verilmediyse gecikmeden verin.${isPerhapsNew ? ` Şirketin kayıtları daha sonra başlıyor: yeni kurulduysa kuruluş tarihini ${FOUNDING_DAY_PLACE} yazın.` : ''}${isOfNewcomer ? ` Şirket yeni kurulduysa kuruluş tarihini ${FOUNDING_DAY_PLACE} yazın.` : ''}${toRecord(company)}`,
    });
  }
  // Gives a short year's finding an entityId of its own, such as "d1 c3 kısa odenmedi". It goes
  // before the ending, because the last loop looks at how the id ends.
  const ofYear = ({ ofShortYear }: TaxDeadlineRow) => (ofShortYear ? ' kısa' : '');
  for (const { company, deadline, text } of overpaidTaxes(repo.db, active, today))
    tellCompany(company, deadline, `${ofYear(deadline)}${OVERPAID}`, {
      severity: 'uyari',
      title: `${deadline.title} — fazla ödenmiş görünüyor`,
      body: text,
    });
  // What isn't named here is gathered in asked, whose flags only choose the wording and severity.
  // When unsure, an unseen, deferred or first premium takes precedence over a partly paid one in
  // the title.
  for (const { company, deadline, later, text, ...asked } of missedPremiums(repo.db, liable, today)) {
    const { isUnsure, isPart, isUnseen, isDeferred, isFirst } = asked;
    tellCompany(company, deadline, UNPAID, {
      severity: isUnsure ? 'uyari' : 'kritik',
      // Who has answered that nobody is employed any more isn't asked again each month.
      causes: isUnsure ? null : later.map(({ id }) => id).join(' ') || null,
      title: isUnsure
        ? `${deadline.title} — ${isUnseen || isDeferred || isFirst ? 'primi ödendi mi?' : isPart ? 'priminin bir bölümü ödenmedi mi?' : 'primi ödenmedi mi, çalışan mı kalmadı?'}`
        : later.length
          ? `${deadline.title} — bu ve sonraki ${later.length} ayın primi ödenmemiş görünüyor`
          : `${deadline.title} — primi ödenmemiş görünüyor`,
      body: `${text}${toRecord(company)}`,
    });
  }
  // Stays at the lower severity throughout; a closed company's alert also tells how to reactivate
  // it for recording.
  for (const { company, deadline, text, isInAnnualTax } of lateTaxes(repo.db, liable, today))
    tellCompany(company, deadline, `${ofYear(deadline)}${LATE}`, {
      severity: 'uyari',
      title: `${deadline.title} — ${isInAnnualTax ? '' : 'geç ödenmiş, '}gecikme zammı ödenmemiş görünüyor`,
      body: `${text}${toRecord(company)}`,
    });
  for (const unpaid of unpaidTaxes(repo.db, liable, today)) {
    const { company, deadline, minor, sentBackOn, later, perhaps, creditMinor, isAsked, isDeferred } = unpaid;
    const { mayBeInAnnualTax, mayBeFromRefund, missing, unseen } = unpaid;
    // This period's amount plus the later ones; it is shown only in the title that counts several
    // periods.
    const sum = formatMoneyMinor(sumMinor([minor, ...later.map((one) => one.minor)]), 'TRY');
    // Stays empty when no bank payment could belong to this tax; the texts below test it for that.
    const moved = perhaps
      .map(
        ({ settledOn, title, amountMinor }) =>
          `${formatDate(settledOn)} “${title.trim()}” ${formatMoneyMinor(amountMinor, 'TRY')}`,
      )
      .join(', ');
    // Compares with this period's amount alone, not with the later ones: 40000 and 30000 against
    // 100000 make a part. With no payments it can be true as well, so it is read only where moved
    // has text.
    const isPart = sumMinor(perhaps.map(({ amountMinor }) => amountMinor)) < minor;
    const inBank = moved
      ? ` Banka ekstresinde hangi vergiye ait olduğu belli olmayan ödeme var: ${moved}. Bu vergi${isPart ? 'nin bir kısmını' : 'yi'} kapsıyorsa ödemesini nakit planına kaydedin;`
      : ' Ödendiyse ödemesini nakit planına kaydedin;';
    // Finishes the sentence that inBank leaves open at its semicolon, so the two must change
    // together. A deferral outranks possible bank payments, and those outrank an offset in the
    // annual tax.
    const toPay = isDeferred
      ? 'tecil edildiyse kalan taksitleri gününde, edilmediyse vergiyi'
      : moved
        ? isPart
          ? 'kalanını'
          : 'kapsamıyorsa vergiyi'
        : mayBeInAnnualTax
          ? 'ödenmeden mahsup edildiyse vergiyi'
          : 'ödenmediyse vergiyi';
    // One ordinary tax among the later periods is enough to call the whole sum a tax rather than
    // stamp duty.
    const isDuty = [unpaid, ...later].every((one) => one.isDuty);
    const tax = isDuty ? 'damga vergisi' : 'vergisi';
    // An unfinished sentence: each of the two alerts below adds its own ending, such as not
    // recorded or not seen at the bank.
    const open = `Son günü ${formatDate(deadline.dueDate)} idi; ${isDuty ? 'beyannamenin damga vergisinin' : 'beyan edilen verginin'} ${formatMoneyMinor(minor, 'TRY')} tutarının${alsoUnpaid(later)} ödemesi`;
    // This hint and the two after it appear only in the alert that asks, not in the one that
    // states the debt.
    const offset = creditMinor
      ? ` Başka bir vergi ${formatMoneyMinor(creditMinor, 'TRY')} fazla ödenmiş görünüyor: bu vergi ondan mahsup edildiyse nakit planına “fazla ödemeden mahsup” açıklamasıyla kaydedin.`
      : '';
    const refund = mayBeFromRefund
      ? ' KDV iadesinden mahsup edildiyse ofisteki işin beyan kaydını “ödendi” olarak, dayanak belgesi “KDV iadesinden mahsup” yazarak kaydedin.'
      : '';
    const annual = mayBeInAnnualTax
      ? ' Yıllık beyannamede yalnız ödenen geçici vergi mahsup edilir (GVK mükerrer md. 120); kayıtlardan bunun ödenmeden mahsup edilip edilmediği anlaşılmıyor. Mahsup edilmediyse yıllık vergiyle ödenir: o zaman yıllık beyannamenin matrahını (kurumlarda hesaplanan vergisini) ve son geçici vergi beyannamesinin hesaplanan vergisini de kaydedin.'
      : '';
    // Asking and stating share one entityId, so a finding that becomes certain keeps its key. The
    // continue below stops the same tax from also being raised as critical in this pass.
    if (isAsked) {
      tellCompany(company, deadline, `${ofYear(deadline)}${UNPAID}`, {
        severity: 'uyari',
        causes: null,
        title: `${deadline.title} — ${tax} ödendi mi?`,
        body: `${open} ${unseen.length ? 'bankada görünmüyor' : 'kayıtlı değil'}.${missingStatementText(missing)}${unseen.map(unseenPaymentText).join('')}${annual}${offset}${refund}${inBank} ${toPay} gecikmeden ödeyin (6183 md. 51).${toRecord(company)}`,
      });
      continue;
    }
    // The ids of the later periods go along as causes, so each further unpaid period changes them;
    // the title then names the total as well.
    tellCompany(company, deadline, `${ofYear(deadline)}${UNPAID}`, {
      severity: 'kritik',
      causes: later.map((one) => one.deadline.id).join(' ') || null,
      title: later.length
        ? `${deadline.title} — bu ve sonraki ${later.length} dönemin ${tax}, toplam ${sum}, ödenmemiş görünüyor`
        : `${deadline.title} — ${tax} ${moved ? 'tam ' : ''}ödenmemiş görünüyor`,
      body: `${open} ${sentBackOn ? `${formatDate(sentBackOn)} günü bankadan geri gelmiş görünüyor` : 'kayıtlı değil, öteki vergi ödemeleri kayıtlı'}.${inBank} ${moved ? 'kalanına' : 'ödenmediyse'} her ay gecikme zammı işler (6183 md. 51), gecikmeden ödeyin.${toRecord(company)}`,
    });
  }
  // Includes deadlines for which no reader was told, which tells a settled deadline from one that
  // was moved or dropped.
  const known = new Set<string | null>(found.map(({ entityId }) => entityId));
  for (const alert of listWatchedAlerts(repo.db, ['vade'])) {
    // Skips other tables' alerts and whatever this scan found again. What gets past this line no
    // longer holds.
    if (alert.entityTable !== TABLE || ofCompanies.has(alert.entityId) || told.has(keyOf(alert))) continue;
    // The endings are tested before the date, because an unfiled or unpaid item is reported after
    // its last day; the date test would otherwise claim it and give the wrong reason.
    if (alert.entityId?.endsWith(MISSED)) resolveAlerts(repo, alert, 'Beyanname kaydedildi.');
    else if (alert.entityId?.endsWith(OVERPAID))
      resolveAlerts(repo, alert, 'Vergi için artık fazla ödeme görünmüyor.');
    else if (alert.entityId?.endsWith(LATE))
      resolveAlerts(repo, alert, 'Gecikme zammının ödemesi kaydedildi ya da artık beklenmiyor.');
    else if (alert.entityId?.endsWith(UNPAID))
      resolveAlerts(repo, alert, 'Verginin ödemesi kaydedildi ya da artık beklenmiyor.');
    else if (alert.dueDate && alert.dueDate < today)
      resolveAlerts(repo, alert, 'Vergi takvimi son günü geçti.');
    else if (known.has(alert.entityId))
      resolveAlerts(repo, alert, 'Yükümlü şirketlerin hepsi beyanını verdi ve vergisini ödedi.');
    else resolveAlerts(repo, alert, 'Son gün başka bir güne alındı ya da yükümlü şirket kalmadı.');
  }
  return opened;
}

export const taxCalendarAlertScanner: AlertScanner = {
  id: 'vergi-takvimi',
  title: 'Vergi takvimi son günleri',
  // The moment is turned into a local calendar day here, so the whole scan works with one and the
  // same today.
  scan: (repo, now) => scanTaxCalendarAlerts(repo, localDateIso(now)),
};
