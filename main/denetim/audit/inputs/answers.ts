/*
 * Gathers the answers that the audit works with, along with the sources they rest on. Stored
 * answers are read first, then joined with counterparties from the ledger, and last overlaid with
 * bank collections and staff numbers that the system has itself. `cite` collects the sources on
 * the way, so they are complete only at the end. It is a generator because some of the ledger and
 * bank reading runs in steps.
 */
import type { AnswerSources, AuditAnswers, AuditPeriod } from '#engine/denetim/audit/input.ts';
import { localDateIso } from '#shared/dates/iso-date.ts';
import {
  ANSWER_SCHEMAS,
  type AnswerKind,
  AUDIT_ANSWER_KIND_TEXT,
  AUDIT_GENERAL_PERIOD,
  answerPeriodOf,
  answerPeriodText,
  readPayload,
} from '#shared/denetim/audit/answers.ts';
import { type SourceRef, src } from '#shared/money/source-ref.ts';
import { parseJson } from '#shared/wire/parse-json.ts';
import type { Db } from '../../../db/connection.ts';
import {
  type AuditRiskAnswerRow,
  listAuditRiskAnswers,
} from '../../../db/stores/denetim/audit-risk-answers.ts';
import { getCompanyProfile } from '../../../db/stores/sirket/company-profile.ts';
import { profilePayload } from '../answers.ts';
import { ledgerCounterparties, mergeRelated, mergeSuppliers } from './counterparties.ts';
import { alanKur } from './fields.ts';
import { bankaDegerleri, calisanDegeri } from './system-values.ts';
import { vatMonths } from './vat-months.ts';

/**
 * Names the answer by kind and period and dates it by its last update. The profile passes its own
 * table name.
 */
const refOf = (
  kind: AnswerKind,
  { id, periodLabel, updatedAt }: Pick<AuditRiskAnswerRow, 'id' | 'periodLabel' | 'updatedAt'>,
  table = 'audit_risk_answers',
) =>
  src('girdi', id, `${AUDIT_ANSWER_KIND_TEXT[kind]} (${answerPeriodText(periodLabel)})`, {
    table,
    date: localDateIso(new Date(updatedAt)),
  });

/** What the user answered for the period's year, overlaid by what the system knows. */
export function* answersFor(db: Db, companyId: string, periodId: string | null, period: AuditPeriod) {
  const rows = listAuditRiskAnswers(db, { companyId });
  const sources: AnswerSources = {};
  // Adds to what is there, so one kind can rest on both the user's answer and records of the
  // system.
  const cite = (kind: AnswerKind, ...refs: SourceRef[]) => {
    sources[kind] = [...(sources[kind] ?? []), ...refs];
  };
  // Cites an answer only if its payload could be read. Each call cites again, so an answer should
  // be read once.
  const read = <Kind extends AnswerKind>(kind: Kind, row: AuditRiskAnswerRow | undefined) => {
    const payload = row && readPayload(kind, parseJson(row.payloadJson));
    if (payload) cite(kind, refOf(kind, row));
    return payload;
  };
  const periods = { periodLabel: String(period.year), partLabel: period.partLabel };
  const pick = <Kind extends AnswerKind>(kind: Kind) =>
    read(
      kind,
      rows.find((row) => row.kind === kind && row.periodLabel === answerPeriodOf(kind, periods)),
    );

  const profile = getCompanyProfile(db, companyId);
  if (profile)
    cite('profil', refOf('profil', { ...profile, periodLabel: AUDIT_GENERAL_PERIOD }, 'company_profile'));
  const vat = vatMonths(db, { companyId, periodId }, period, rows);
  // Called only for its citation; the months themselves come from `vatMonths`, which was given the
  // same rows.
  pick('kdv_beyan');
  cite('kdv_beyan', ...vat.sources);
  const ledger = yield* ledgerCounterparties(db, companyId, periodId, period);
  if (ledger.suppliers.length) cite('tedarikci', ...ledger.supplierRefs);
  if (ledger.related.length) cite('iliskili', ...ledger.relatedRefs);
  // The profile table wins over a `profil` answer, which is read only when there is no profile.
  // Suppliers and related parties are merged from the ledger and the user's rows.
  const answers: AuditAnswers = {
    kdv: vat.months.length ? vat.months : undefined,
    beyanUyum: pick('beyan_uyum'),
    bankaPos: pick('banka_pos'),
    sgk: pick('sgk'),
    profil: profile ? profilePayload(profile) : pick('profil'),
    uyum: pick('uyum_sartlari'),
    kurgan: pick('kurgan_anket'),
    tedarikci: mergeSuppliers(ledger.suppliers, pick('tedarikci')?.rows),
    iliskili: mergeRelated(ledger.related, pick('iliskili')?.rows),
    yazilar: rows.flatMap((row) => {
      // Letters aren't matched with the period: those of all years are taken, and the id goes
      // along because a period can have several.
      const letter = row.kind === 'yazi' && read('yazi', row);
      return letter ? { ...letter, id: row.id } : [];
    }),
  };

  const [collections, staff] = [
    yield* bankaDegerleri(db, companyId, period),
    calisanDegeri(db, companyId, period),
  ];
  // Has to run before the overlay below. It gets the system's value and the user's side by side,
  // and afterwards `answers` would hold the system's value in both places.
  const fields = [
    alanKur(
      { kind: 'banka_pos', field: 'ticariTahsilat', label: 'Bankaya giren ticari tahsilat', unit: 'para' },
      collections,
      answers.bankaPos?.ticariTahsilatMinor,
    ),
    alanKur(
      { kind: 'sgk', field: 'averageEmployees', label: 'Ortalama çalışan sayısı', unit: 'adet' },
      staff,
      answers.sgk?.averageEmployees,
    ),
    ...vat.fields,
  ];
  // Replaces just this one field if the system has a value; the user's other fields stay. With no
  // answer at all the spread adds nothing, and the schema parses an object of this single field.
  if ('deger' in collections) {
    answers.bankaPos = ANSWER_SCHEMAS.banka_pos.parse({
      ...answers.bankaPos,
      ticariTahsilatMinor: collections.deger,
    });
    cite('banka_pos', collections.ref);
  }
  if ('deger' in staff) {
    answers.sgk = ANSWER_SCHEMAS.sgk.parse({ ...answers.sgk, averageEmployees: staff.deger });
    cite('sgk', staff.ref);
  }
  return { answers, sources, fields, filedMonths: vat.filedMonths };
}
