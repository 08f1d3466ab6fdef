/*
 * Puts an opening in front of a built report's own sections: first a critical band with the basic
 * checks that failed, then an evaluation, then the tables. The evaluation comes from the provider
 * registered for the report's code, or is put together from the document when none is registered.
 * A reader who closed the comments gets no evaluation, though the band can still appear. The
 * document passed in stays as it is; a new one is returned.
 */
import { FINANCIAL_STATEMENTS_REPORT_CODE } from '#shared/rapor/codes.ts';
import {
  BILANCO_DENKLIK_UYARI_BASLIGI,
  FINANSAL_TABLO_KODLARI,
  KAPI_KODLARI,
  tellsOfImbalance,
} from '#shared/rapor/degerlendirme/consistency.ts';
import type { AttentionItem } from '#shared/rapor/degerlendirme/summary.ts';
import type { ReportDocument, ReportSection } from '#shared/rapor/document.ts';
import { commentsOpenOf } from '#shared/rapor/params.ts';
import { temelTutarlilikMaddeleri } from './consistency-items.ts';
import { evaluate, getOzetSaglayici, type ProviderInput } from './providers.ts';
import { ozetBolumleri } from './summary-sections.ts';
import { ucSoruBolumleri } from './three-questions/sections.ts';
import { kapsamSatiri } from './three-questions/tables.ts';
import { warn } from './warnings.ts';

/** What opens a report, and the line by which its scope grows. */
interface Opening {
  sections: readonly ReportSection[];
  scopeLine?: ReportDocument['scope'][number];
}

const NO_OPENING: Opening = { sections: [] };

/**
 * No report goes out as bare tables unless its reader asked for them: it opens with its provider's evaluation, or
 * with one from its own tables. What failed a basic check is told in any case.
 */
export async function attachAssessment({
  code,
  ...input
}: ProviderInput & { code: string }): Promise<ReportDocument> {
  const failed = FINANSAL_TABLO_KODLARI.has(code) ? temelTutarlilikMaddeleri(input) : [];
  // Where the band already tells of the imbalance, the report's own balance warning is dropped, so
  // the reader doesn't meet it twice. The provider still gets the untrimmed document through
  // input.
  const saidByBand = code === FINANCIAL_STATEMENTS_REPORT_CODE && tellsOfImbalance(failed);
  const shown = saidByBand ? withoutBalanceWarning(input.document) : input.document;
  const { sections, scopeLine } = commentsOpenOf(input.params)
    ? ((await providedOpening(code, input)) ?? ownOpening(shown))
    : NO_OPENING;
  // An evaluation that stands there tells of the failed checks itself.
  const untold = !failed.length && !sections.length && KAPI_KODLARI.has(code);
  // For a code outside FINANSAL_TABLO_KODLARI nothing has been checked up to here. If it is in
  // KAPI_KODLARI and no section came out, as with closed comments or a provider that threw, the
  // checks are read now and fill the band.
  const band = untold ? temelTutarlilikMaddeleri(input) : failed;
  return {
    ...shown,
    scope: scopeLine ? [...shown.scope, scopeLine] : shown.scope,
    sections: [...tutarlilikBandi(band), ...sections, ...shown.sections],
  };
}

const tutarlilikBandi = (failed: readonly AttentionItem[]): ReportSection[] =>
  failed.length
    ? [
        {
          type: 'warning',
          level: 'kritik',
          title: 'Temel tutarlılık kontrolü geçmedi',
          messages: failed.map(({ metin }) => metin),
        },
      ]
    : [];

const withoutBalanceWarning = (document: ReportDocument): ReportDocument => ({
  ...document,
  sections: document.sections.filter(
    (section) => section.type !== 'warning' || section.title !== BILANCO_DENKLIK_UYARI_BASLIGI,
  ),
});

async function providedOpening(code: string, input: ProviderInput): Promise<Opening | null> {
  const provider = getOzetSaglayici(code);
  if (!provider) return null;
  try {
    return { sections: ozetBolumleri(await evaluate(provider, input), input.ctx) };
  } catch (failure) {
    warn(`Raporun genel değerlendirmesi hazırlanamadı: ${code}`, failure);
    const reason = failure instanceof Error ? failure.message : 'bilinmeyen neden';
    // Not null: the caller's ?? stops at this value, so ownOpening doesn't step in for a provider
    // that failed, and the scope line tells the reader why.
    return {
      sections: [],
      scopeLine: { label: 'Genel değerlendirme', value: `Bu raporda hazırlanamadı (${reason}).` },
    };
  }
}

function ownOpening(document: ReportDocument): Opening {
  const value = kapsamSatiri(document);
  return { sections: ucSoruBolumleri(document), ...(value && { scopeLine: { label: 'Kapsam', value } }) };
}
