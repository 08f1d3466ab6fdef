/*
 * Judges the ledger as of a given day and tells the user what to do about it. The active versions
 * are sifted for conflicts, uncertain sources, ended or differing values and incomplete source
 * records. From these counts come a verdict, which names only the weightiest problem, and a list
 * of next steps, which has one entry for each kind found.
 */
import type { InputOf } from '#shared/contracts/define.ts';
import type { ParameterCheckReport, parametreKontrol } from '#shared/contracts/parametre/defter.ts';
import { enteredByLabel } from '#shared/parametre/ledger/authors.ts';
import type { ParameterSourceKind } from '#shared/parametre/record-values.ts';
import { parameterStateKind } from '#shared/parametre/state.ts';
import { findParameterConflicts, PARAMETER_STATE_KIND_LABELS } from '#shared/parametre/versions.ts';
import { formatDateTR } from '#shared/text/dates.ts';
import type { HandlerContext } from '../../router/context.ts';
import { toEngineRow } from '../parameter-set.ts';
import { type DueValues, dueValues } from './due-values.ts';
import { isActive, missingSourceFields, readLedger } from './view.ts';

const AWAITS_SECOND_USER = 'Onay politikası açık olduğu için başka bir yetkilinin onayını bekliyor.';
const WHY_UNCERTAIN: Readonly<Record<ParameterSourceKind, string>> = {
  yerlesik: 'Dayanak metni, bu değerin birincil kaynağının doğrulanamadığını belirtiyor.',
  paket: 'Paket bu kaydı doğrulanmalı olarak işaretledi veya resmî kaynağı yazılı değil.',
  kullanici: AWAITS_SECOND_USER,
  duzenlenmis: AWAITS_SECOND_USER,
};

/**
 * The order of the tests is the order of weight: one conflict beside three uncertain versions
 * gives "engel" and a headline about the conflict alone. Incomplete source records are not passed
 * in, so a "temiz" verdict can still come with a next step.
 */
function verdictOf(
  conflicts: number,
  { ended, differing }: DueValues,
  uncertain: number,
): Pick<ParameterCheckReport, 'level' | 'headline'> {
  if (conflicts)
    return {
      level: 'engel',
      headline: `${conflicts} parametrede çelişen kayıt var; bu parametrelere bağlı sonuçlar kesinleşmiyor.`,
    };
  // The text doubles as the test: it is empty when nothing has ended and nothing differs.
  const due = dueText({ ended, differing });
  if (due) return { level: 'dikkat', headline: `${due}.` };
  if (uncertain)
    return {
      level: 'dikkat',
      headline: `${uncertain} sürümün kaynağı belirsiz (Doğrulanmalı); yalnız bunları kullanan sonuçlar uyarı taşır.`,
    };
  return {
    level: 'temiz',
    headline:
      'Kullanılan parametrelerde belirsiz veya çelişen kayıt yok; yerleşik, paket ve düzenlenmiş sürümler yürürlükte.',
  };
}

/** "114 yasal değerin süresi doldu"; empty when nothing is to be done. */
export const dueText = ({ ended, differing }: DueValues): string =>
  [
    ended.length && `${ended.length} yasal değerin süresi doldu`,
    differing.length && `elle girilen ${differing.length} değer resmî değerden farklı`,
  ]
    .filter(Boolean)
    .join('; ');

export function checkLedger(
  input: InputOf<typeof parametreKontrol>,
  ctx: HandlerContext,
): ParameterCheckReport {
  const { asOf, rows, ledger } = readLedger(ctx, input);
  const active = rows.filter(isActive);
  // The reason depends on where the version came from: a user's entry waits for a colleague, while
  // a built-in or package value lacks a confirmed source.
  const uncertain = active
    .filter(({ status }) => status === 'dogrulanmali')
    .map((row) => ({ ...row, stateKind: parameterStateKind(row), reason: WHY_UNCERTAIN[row.sourceKind] }));
  // Two active versions from 2025-01-01 with 0.20 and 0.25 make one conflict that lists both, with
  // who entered them, so that the user can decide which to make passive.
  const conflicts = findParameterConflicts(active.map(toEngineRow)).map(({ code, validFrom, values }) => ({
    code,
    validFrom,
    versions: active
      .filter((row) => row.code === code && row.validFrom === validFrom)
      .map((row) => ({
        id: row.id,
        value: row.value,
        stateLabel: PARAMETER_STATE_KIND_LABELS[parameterStateKind(row)],
        enteredByName: enteredByLabel(ledger.users, row.enteredBy),
      })),
    message: `${code} kodunda ${formatDateTR(validFrom)} yürürlük tarihli ${values.length} sürüm birbirinden farklı değer taşıyor. Hangisinin geçerli olduğu seçilmedi; bu parametreye bağlı sonuçlar kesinleşmez. Yanlış olanı pasife alın.`,
  }));
  // Handing over the rows already read spares a second query and keeps both parts of the report on
  // the same data.
  const due = dueValues(ctx.db, asOf, rows);
  // Only versions now in force are asked for source details; past and future ones are left out.
  // Each missing field gives one entry, so a version that lacks two fields counts twice.
  const gaps = active.filter(({ id }) => ledger.currentIds.has(id)).flatMap(missingSourceFields);
  // Counts by field: if two versions lack the article and one of them also the link, the result is
  // 2 and 1.
  const missingSource = [...Map.groupBy(gaps, (field) => field)].map(([field, { length }]) => ({
    field,
    count: length,
  }));
  // A condition that does not hold leaves false in the list, which the filter removes. The order
  // puts conflicts first, as the verdict does.
  const steps = [
    conflicts.length > 0 && 'Çelişen kayıtlardan yanlış olanı pasife alın.',
    due.ended.length > 0 && 'Süresi dolan her kodun yeni değerini resmî kaynağından girin.',
    due.differing.length > 0 &&
      'Resmîsinden farklı değeri düzeltin; doğru olan sizinkiyse sürümün “Kaynak kaydı” ile dayanağını yazın.',
    uncertain.length > 0 &&
      'Doğrulanmalı listesindeki her sürümün dayanağını resmî kaynakla karşılaştırıp tek tek onaylayın.',
    gaps.length > 0 &&
      'Kaynak kaydı eksik sürümler için belge türü, madde, resmî bağlantı ve erişim tarihini tamamlayın.',
  ].filter((step) => step !== false);
  return {
    asOf,
    ...verdictOf(conflicts.length, due, uncertain.length),
    ...due,
    uncertain,
    conflicts,
    missingSource,
    activeVersions: ledger.currentIds.size,
    nextSteps: steps.length ? steps : ['Şu an yapmanız gereken bir şey yok.'],
  };
}
