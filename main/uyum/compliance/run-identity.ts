/*
 * Words the opening section of a report: the run's period and time, how far its parameters were
 * verified, and whether warnings were accepted. `identitySection` puts the rows together with
 * `facts`, which other sections can use for label and value pairs as well.
 */
import type { UyumRun } from '#shared/contracts/uyum/run.ts';
import { describeParameterUse } from '#shared/parametre/state.ts';
import type { ReportSection } from '#shared/rapor/document.ts';
import { formatDate, formatDateTime } from '#shared/text/dates.ts';

/**
 * Taken from the function that reads them, so the two can't drift apart.
 */
type References = Parameters<typeof describeParameterUse>[0];

function parameterStatusText(
  { parameterSource, parameterUnverified }: UyumRun,
  hasUnverified: boolean,
): string {
  const source =
    parameterSource === 'varsayilan'
      ? 'Motorun başlangıç parametre setiyle (defter boşken) üretildi'
      : 'Parametreler defterindeki değerlerle üretildi';
  // Zero and null both leave the count out, so its absence doesn't prove that all were verified.
  const count = parameterUnverified
    ? `; raporun kullandığı parametrelerden ${parameterUnverified} tanesi doğrulanmamıştı`
    : '';
  // The text points to the row below it; `identitySection` has to keep `Parametre durumu` after
  // this one.
  const doubt = hasUnverified
    ? ' Kaynağı belirsiz (Doğrulanmalı) parametre kullanan sonuçlar var; parametre adları aşağıdaki Parametre durumu satırındadır.'
    : '';
  return `${source}${count}.${doubt}`;
}

export const facts = (
  heading: string,
  rows: readonly (readonly [label: string, value: string])[],
): ReportSection => ({
  type: 'keyValue',
  heading,
  items: rows.map(([label, value]) => ({ label, value })),
});

/** What a report says first of the run and the parameters that it rests on. */
export const identitySection = (run: UyumRun, references: References, hasUnverified: boolean) =>
  facts('Künye', [
    ['Dönem sonu', formatDate(run.periodEndDate)],
    ['Analiz zamanı', formatDateTime(run.finishedAt)],
    ['Parametre doğrulama durumu', parameterStatusText(run, hasUnverified)],
    ['Parametre durumu', describeParameterUse(references)],
    [
      'Kontrol uyarıları',
      run.warningsAccepted ? 'Analizdeki uyarılar gerekçeyle kabul edildi' : 'Kabul edilen uyarı yok',
    ],
  ]);
