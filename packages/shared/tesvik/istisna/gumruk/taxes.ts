/*
 * Sums each kind of tax over the declaration lines of a customs file and judges whether amounts
 * marked exempt can count as such. judgeTaxes runs taxOf per kind, and taxOf asks doubtOf about
 * each assessed line on its declaration day. An exemption with a doubt is neither confirmed nor
 * made payable, but kept apart as unverified with the reason in the notes.
 */
import { holdsOn } from '../../../dates/span.ts';
import { ZERO } from '../../../money/decimal.ts';
import { documentCheck } from './document.ts';
import type { TaxResult } from './evaluation.ts';
import { declarationName, type GumrukFileData } from './file-data.ts';
import { GUMRUK_TAX_BASIS, GUMRUK_TAX_KINDS, GUMRUK_TAX_LABELS, type GumrukTaxKind } from './vocabulary.ts';

/** Why an amount marked exempt doesn't count as such; none when it does. */
function doubtOf(kind: GumrukTaxKind, data: GumrukFileData, day: string): string | null {
  // The first two cases return a doubt whatever the day, so amounts of those kinds can't reach
  // exemptConfirmed.
  switch (GUMRUK_TAX_BASIS[kind].exemption) {
    case 'muaf_degil':
      return 'bu kalem muafiyet kapsamı dışındadır; muaf işaretlenmesi doğru değildir.';
    case 'dogrulanmali':
      return `${GUMRUK_TAX_LABELS[kind]} için muafiyet dayanağı doğrulanamadı; muaf varsayılmadı.`;
    case 'muafiyet_metinde':
      // Tested before heldOn so that a document dated after the declaration gets its own
      // explanation, not the general one. A declaration on the document's own day passes.
      if (data.document.date && day < data.document.date)
        return 'belgenin tarihi beyannameden sonradır, muafiyet kesin sayılmadı. Dosyaya yeni belge yazıldıysa eski belgeyi geri yazın ve yeni belge için ayrı dosya açın.';
      return heldOn(data, day)
        ? (data.outsideProject?.(day) ?? null)
        : 'belge beyanname gününde geçerli/doğrulanmış olmadığı için muafiyet kesin sayılmadı.';
  }
}

/** What was declared while the document held stays exempt after its term; dates that were corrected later count anew. */
const heldOn = (data: GumrukFileData, day: string): boolean =>
  documentCheck({ ...data, today: day }).state === 'gecerli' &&
  holdsOn({ from: data.document.date, to: data.document.validUntil }, day);

function taxOf(kind: GumrukTaxKind, data: GumrukFileData): TaxResult {
  const { lines, pathway } = data;
  const { basis, note } = GUMRUK_TAX_BASIS[kind];
  const result: TaxResult = {
    kind,
    label: GUMRUK_TAX_LABELS[kind],
    basis: typeof basis === 'string' ? basis : basis[pathway],
    assessed: ZERO,
    assessedKnown: true,
    exemptConfirmed: ZERO,
    exemptUnverified: ZERO,
    payable: ZERO,
    paid: ZERO,
    notes: [note],
  };
  for (const line of lines) {
    const { assessed, exempt, paid } = line.taxes[kind];
    // Without an assessed amount the line is skipped whole, so its paid amount isn't added either,
    // and the totals are flagged as incomplete.
    if (!assessed) {
      result.assessedKnown = false;
      continue;
    }
    result.assessed = result.assessed.plus(assessed);
    result.paid = result.paid.plus(paid ?? ZERO);
    const doubt = doubtOf(kind, data, line.declarationDate);
    // Each assessed amount goes to exactly one of three sums. Lines of 100 not exempt, 200 exempt
    // without doubt and 50 of unknown status give payable 100, confirmed 200, unverified 50 and
    // assessed 350.
    if (exempt === 'hayir') result.payable = result.payable.plus(assessed);
    else if (exempt === 'evet' && !doubt) result.exemptConfirmed = result.exemptConfirmed.plus(assessed);
    else {
      result.exemptUnverified = result.exemptUnverified.plus(assessed);
      const why = exempt === 'evet' ? doubt : 'muafiyet durumu bilinmiyor.';
      result.notes.push(`Beyanname ${declarationName(line)}: ${why}`);
    }
  }
  if (!result.assessedKnown)
    result.notes.push('Bazı beyanname kalemlerinde bu verginin tahakkuk tutarı girilmedi; toplam eksiktir.');
  return result;
}

export const judgeTaxes = (data: GumrukFileData): TaxResult[] =>
  GUMRUK_TAX_KINDS.map((kind) => taxOf(kind, data));
