// Incentive certificates and inward-processing permits that are about to run out.
import { addDays, localDateIso } from '#shared/dates/iso-date.ts';
import {
  CERTIFICATE_NEAR_END_DAYS,
  classifyDeadline,
  deadlinePhrase,
} from '#shared/tesvik/yatirim/deadline.ts';
import { formatDate } from '#shared/text/dates.ts';
import { formatMoney, formatPercent } from '#shared/text/display.ts';
import { isSettledLife } from '#shared/vergi/tesvik/certificate-life.ts';
import type { AlertScanner } from '../../bildirim/alert-service.ts';
import { type DesiredAlert, reconcileAlerts, scanInSteps } from '../../bildirim/company-scanner.ts';
import type { Db } from '../../db/connection.ts';
import type { RepoContext } from '../../db/history/save.ts';
import { listIncentiveCertificates } from '../../db/stores/tesvik/yatirim/certificates.ts';
import { listDiibCertificates } from '../../db/stores/tesvik/yatirim/diib.ts';
import { evaluateDiibRow } from './forms.ts';
import { belgeKayitlari } from './katki/pack.ts';

/** Those whose end is near or has passed; only they are worth an evaluation. */
const nearEnd = <Row extends { endDate: string | null }>(rows: readonly Row[], asOf: string): Row[] => {
  // End dates are compared as text, which works because ISO dates sort in calendar order. With
  // 2025-03-31 as the last day, 2025-03-30 passes and 2025-04-01 doesn't.
  const last = addDays(asOf, CERTIFICATE_NEAR_END_DAYS.value);
  // There is no lower bound, so a record that ended long ago stays in the list; one without an end
  // date drops out.
  return rows.filter(({ endDate }) => endDate !== null && endDate <= last);
};

/**
 * The date filter runs before the records are loaded, so the costly evaluation is done for the few
 * that passed it. Each record then gives one alert or an empty array, which flatMap removes.
 */
const certificateAlerts = (db: Db, asOf: string): DesiredAlert<'tesvik-sure'>[] =>
  belgeKayitlari(db, nearEnd(listIncentiveCertificates(db, { statuses: ['aktif'] }), asOf), asOf).flatMap(
    ({ certificate, evaluation, life }) => {
      const { id, companyId, certificateNo, currency, endDate } = certificate;
      const { daysLeft, realization, remaining } = evaluation;
      const days = daysLeft.value?.toNumber();
      // Without a known number of days there is nothing to phrase or classify, and a settled life
      // needs no reminder.
      if (days === undefined || isSettledLife(life, asOf)) return [];
      // Zero days left still counts as running: on the last day the advice is to prepare the
      // documents, and from -1 on it turns to the urgent check.
      const advice =
        days < 0
          ? 'Süre uzatımı veya tamamlama vizesi başvurusunun durumunu ivedilikle kontrol edin.'
          : 'Tamamlama vizesi için gerekli belgeleri bu süre içinde hazırlayın.';
      // Without spending nothing has been earned yet.
      const right = evaluation.poolBasis === 'planlanan' ? 'planlanan tutara göre hak' : 'kalan hak';
      const done = realization.value ? formatPercent(realization.value) : 'bilinmiyor';
      return {
        kind: 'tesvik_sure',
        severity: classifyDeadline(days) === 'kritik' ? 'kritik' : 'uyari',
        companyId,
        entityTable: 'incentive_certificates',
        entityId: id,
        title: `${certificateNo}: teşvik belgesi süresi ${deadlinePhrase(days)}`,
        body: `Belge bitiş tarihi ${formatDate(endDate)}. ${advice} Gerçekleşme ${done}; ${right} ${formatMoney(remaining.value, currency)}.`,
        dueDate: endDate,
      };
    },
  );

/**
 * A permit is evaluated from its own row and the day, so no records have to be loaded in bulk as
 * for the certificates.
 */
const diibAlerts = (db: Db, asOf: string): DesiredAlert<'tesvik-sure'>[] =>
  nearEnd(listDiibCertificates(db, { statuses: ['acik'] }), asOf).flatMap((permit) => {
    const { id, companyId, certificateNo, currency, endDate } = permit;
    const { daysLeft, remainingExport } = evaluateDiibRow(permit, asOf);
    const days = daysLeft.value?.toNumber();
    if (days === undefined) return [];
    // A commitment that nobody has entered isn't a fulfilled one.
    const isOpen = !remainingExport.value?.isZero();
    // A missing remainder leaves isOpen true and prints as not entered. A remainder of zero makes
    // isOpen false, and then the body doesn't use this text at all.
    const left = remainingExport.value ? formatMoney(remainingExport.value, currency) : 'girilmemiş';
    const end = `DİİB bitiş tarihi ${formatDate(endDate)}`;
    // With nothing left to export the severity stays at 'uyari' however close the end is, as only
    // the closing application remains to be made.
    return {
      kind: 'diib_sure',
      severity: isOpen && classifyDeadline(days) === 'kritik' ? 'kritik' : 'uyari',
      companyId,
      entityTable: 'diib_certificates',
      entityId: id,
      title: `${certificateNo}: DİİB süresi ${deadlinePhrase(days)}`,
      body: isOpen
        ? `${end}; kalan ihracat taahhüdü ${left}. Taahhüt kapatılamazsa vergisiz ithal edilen girdilere ilişkin vergiler gecikme faiziyle istenebilir; ek süre başvurusunu süre dolmadan yapın.`
        : `${end}. İhracat taahhüdü tamamlanmış görünüyor; kapatma başvurusunu yapıp belgeyi "Kapatıldı" yapın.`,
      dueDate: endDate,
    };
  });

const SCAN = { id: 'tesvik-sure', title: 'Teşvik süre taraması' } as const;

/**
 * Both kinds go into one list because they are reconciled under one scan id.
 */
const endingCertificates = (db: Db, asOf: string): DesiredAlert<'tesvik-sure'>[] =>
  [certificateAlerts, diibAlerts].flatMap((find) => find(db, asOf));

export const scanTesvikAlerts = (repo: RepoContext, asOf: string) =>
  reconcileAlerts(repo, SCAN, endingCertificates(repo.db, asOf));

export const tesvikAlertScanner: AlertScanner = {
  ...SCAN,
  // The day is taken from the clock once, in local time, so certificates and permits are judged by
  // the same date.
  scan: (repo, now) => scanInSteps(repo, SCAN, endingCertificates(repo.db, localDateIso(now))),
};
