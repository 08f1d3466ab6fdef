/*
 * Settles which totals each kind of declaration can have and checks given amounts against that
 * before they are stored. One table of fields by kind drives the lookup, the check and the wording
 * of the errors. Amounts come in through the check, which throws at the first fault, and are read
 * back from a record's JSON, where whatever isn't an integer is dropped.
 */
import { fieldError } from '../../errors/field-issues.ts';
import { normalizePeriodLabel } from '../../sirket/periods/period-label.ts';
import { parseJson } from '../../wire/parse-json.ts';
import { DECLARATION_KIND_LABELS, type DeclarationKind } from '../kinds.ts';

/** Kuruş by field; a field that nobody read or entered is absent, never 0. */
export type DeclarationTotals = Readonly<Record<string, number>>;

export interface TotalField {
  key: string;
  label: string;
}

const fields = (labels: Readonly<Record<string, string>>): readonly TotalField[] =>
  Object.entries(labels).map(([key, label]) => ({ key, label }));

/** The only total that carries its direction in its sign. */
export const SIGNED_TOTAL = 'ticariKarMinor';

/**
 * A key missing under a kind is refused for it: "ba" takes toplamMinor alone. The order of the
 * fields is also the order in which an error names them.
 */
export const DECLARATION_TOTAL_FIELDS: Readonly<Record<DeclarationKind, readonly TotalField[]>> = {
  kdv1: fields({
    matrahMinor: 'Matrah',
    hesaplananMinor: 'Hesaplanan KDV',
    indirilecekMinor: 'İndirilecek KDV',
    odenecekMinor: 'Ödenecek KDV',
    devredenMinor: 'Sonraki döneme devreden KDV',
    iadeMinor: 'İadesi gereken KDV',
    tevkifatliAlimMinor: 'Tevkifatlı alımlar',
  }),
  kdv2: fields({ matrahMinor: 'Matrah', odenecekMinor: 'Ödenecek KDV' }),
  muhtasar: fields({
    toplamMinor: 'Kesilen vergi',
    odenecekMinor: 'Ödenecek vergi',
    matrahMinor: 'Ödemelerin toplamı',
  }),
  gecici: fields({
    matrahMinor: 'Matrah',
    hesaplananMinor: 'Hesaplanan geçici vergi',
    indirilecekMinor: 'Mahsup edilen vergi',
    odenecekMinor: 'Ödenecek geçici vergi',
    ticariKarMinor: 'Ticari kâr / zarar',
  }),
  kurumlar: fields({
    ticariKarMinor: 'Ticari kâr / zarar',
    kkegMinor: 'Kanunen kabul edilmeyen giderler',
    matrahMinor: 'Matrah',
    hesaplananMinor: 'Hesaplanan kurumlar vergisi',
    odenecekMinor: 'Ödenecek kurumlar vergisi',
  }),
  ba: fields({ toplamMinor: 'Bildirilen alımlar' }),
  bs: fields({ toplamMinor: 'Bildirilen satışlar' }),
  diger: fields({
    matrahMinor: 'Matrah',
    odenecekMinor: 'Ödenecek vergi',
    ticariKarMinor: 'Ticari kâr / zarar',
  }),
};

export const declarationFieldAllowed = (kind: DeclarationKind, key: string): boolean =>
  DECLARATION_TOTAL_FIELDS[kind].some((field) => field.key === key);

/** The amounts of a stored record. */
export const storedTotals = ({ totalsJson }: { totalsJson: string }): DeclarationTotals =>
  Object.fromEntries(
    Object.entries(parseJson(totalsJson) ?? {}).filter(([, value]) => Number.isInteger(value)),
  );

/** The period's label and the totals as they are stored; raises what is wrong with them. */
export function dogrula(
  kind: DeclarationKind,
  periodLabel: string,
  given: Readonly<Record<string, number | null | undefined>>,
): { label: string; totals: DeclarationTotals } {
  // The period is checked before the amounts, so with both wrong only the period is reported.
  const period = normalizePeriodLabel(kind, periodLabel);
  if (!period.ok) throw fieldError('periodLabel', period.message);
  const known = DECLARATION_TOTAL_FIELDS[kind];
  const totals: Record<string, number> = {};
  for (const [key, amount] of Object.entries(given)) {
    // Skipped before the key is looked up, so an empty field raises nothing even where the kind
    // lacks it. A 0 goes on and is stored as 0.
    if (amount === null || amount === undefined) continue;
    const field = known.find((candidate) => candidate.key === key);
    if (!field)
      throw fieldError(
        `totals.${key}`,
        `${DECLARATION_KIND_LABELS[kind]} beyannamesinde bu alan yok. Kullanılabilen alanlar: ${known.map(({ label }) => label).join(', ')}.`,
      );
    // Comes after the lookup, as the message needs the field's label. With -500, matrahMinor
    // throws while ticariKarMinor passes as a loss.
    if (amount < 0 && key !== SIGNED_TOTAL)
      throw fieldError(`totals.${key}`, `${field.label} eksi olamaz; yön ayrı bir alanda gösterilir.`);
    totals[key] = amount;
  }
  return { label: period.label, totals };
}
