/*
 * Builds the inflation-accounting effect report of one analysis run. The factory registers a
 * summary entry under the report's code and passes inflationDocument on as the function that turns
 * a loaded view into a document. That function puts the sections in reading order and leaves their
 * content to small builders, each of which takes the view and picks the parts it needs. The
 * builders keep no state and take nearly every value ready from the view; the arithmetic done here
 * is the summing of balances per main account.
 */
import { anaHesapKodu } from '#shared/analiz/accounts/account-code.ts';
import { tekduzenAccount } from '#shared/analiz/tablolar/chart/accounts.ts';
import type { EnflasyonView } from '#shared/contracts/kapanis/analiz-kapanis.ts';
import {
  ALREADY_ADJUSTED_TEXT,
  CLASS_VERIFICATION_LABELS,
  COEFFICIENT_PLACES,
  INFLATION_FIGURE_LABELS,
  missingIndexText,
  unverifiedClassesText,
} from '#shared/kapanis/inflation-effect.ts';
import { sumMinor, toMinor } from '#shared/money/minor.ts';
import { ENFLASYON_ETKI_REPORT_CODE } from '#shared/rapor/codes.ts';
import type { ReportCell, ReportDocument, ReportItem, ReportSection } from '#shared/rapor/document.ts';
import { figureCell } from '#shared/rapor/figure-cell.ts';
import { EMPTY_VALUE, formatPercent, formatRatio } from '#shared/text/display.ts';
import { compareText } from '#shared/text/folding.ts';
import type { FigureDto } from '#shared/wire/figure-dto.ts';
import { createRunReport, type ReportLoader } from '../../analiz/reports/run-report.ts';
import { textCell } from '../../analiz/reports/text-cell.ts';
import { registerBelgeOzeti } from '../../rapor/assessment/document-summary.ts';

/**
 * Used both in the report's definition and in the document itself, so that the two can't drift
 * apart.
 */
const TITLE = 'Enflasyon Muhasebesi Etki raporu';

export function createEnflasyonEtkiReport(loader: ReportLoader<EnflasyonView>) {
  // Runs on each call of the factory, before the report is created. The code must be the one given
  // to createRunReport below, since it is what ties the summary entry to the report.
  registerBelgeOzeti({
    kod: ENFLASYON_ETKI_REPORT_CODE,
    konu: 'Enflasyon muhasebesi etkisi',
    rota: '/analiz/enflasyon-etkisi',
    calistirmaParam: 'calistirma',
    dayanak: ['Analiz çalıştırmasının mizanı', 'Yİ-ÜFE endeksleri'],
  });
  // inflationDocument is passed uncalled here: it needs a view and a company label, and neither
  // exists yet when the report is set up.
  return createRunReport(
    {
      code: ENFLASYON_ETKI_REPORT_CODE,
      title: TITLE,
      description:
        'Enflasyon muhasebesi etki analizi: uygulama durumu, 698 / 648 / 658 ve 502 kontrolleri, Yİ-ÜFE katsayısı, tahmini etki, düzeltilmiş ve düzeltilmemiş oranlar, parasal / parasal olmayan kalemler.',
      restsOnRecords: true,
      document: inflationDocument,
    },
    loader,
  );
}

function inflationDocument(view: EnflasyonView, companyLabel: string): ReportDocument {
  const { run, application, note, disclaimer } = view;
  // The order of this array is the order of the document. notices adds between zero and two
  // sections, so the place of the tables after it is not a fixed index.
  return {
    code: ENFLASYON_ETKI_REPORT_CODE,
    title: TITLE,
    scope: [
      { label: 'Şirket', value: companyLabel },
      { label: 'Dönem', value: `${run.periodLabel} · sürüm ${run.runNo}` },
      { label: 'Uygulama durumu', value: application.label },
    ],
    sections: [
      {
        type: 'paragraph',
        heading: 'Uygulama durumu',
        text: `${application.message} Dayanak: ${application.basis}`,
      },
      ...notices(view),
      checkTable(view),
      { type: 'keyValue', heading: 'Katsayı ve etki', items: keyFigures(view) },
      ratioTable(view),
      groupTable(view),
      accountTable(view),
    ],
    footnotes: [note],
    disclaimer,
  };
}

function notices(view: EnflasyonView): ReportSection[] {
  const { alreadyAdjusted, unverifiedCount, checks } = view;
  const gap = missingIndexText(view);
  // Failed and doubtful checks come first, in the order of the view, then a missing index, then
  // the unverified classes. A count of 0 is falsy and adds no sentence.
  const messages = [
    ...checks
      .filter(({ status }) => status === 'yapilmamis' || status === 'uyari')
      .map(({ message }) => message),
    ...(gap ? [gap] : []),
    ...(unverifiedCount ? [unverifiedClassesText(unverifiedCount)] : []),
  ];
  // There are at most two boxes: the information that the figures are already adjusted stands
  // alone, and all the warnings share the second. Without messages that box is left out instead of
  // being printed empty. The const assertions keep the type and level as literals, by which
  // ReportSection tells its variants apart.
  return [
    ...(alreadyAdjusted
      ? [{ type: 'warning', level: 'bilgi', messages: [ALREADY_ADJUSTED_TEXT] } as const]
      : []),
    ...(messages.length ? [{ type: 'warning', level: 'uyari', messages } as const] : []),
  ];
}

/**
 * Cells are matched to columns by key, so amount may come last in the row and still print fourth.
 * A renamed key has to change in both places.
 */
const checkTable = ({ checks }: EnflasyonView): ReportSection => ({
  type: 'table',
  heading: 'Düzeltmenin mizandaki izleri',
  columns: [
    { key: 'title', label: 'Kontrol' },
    { key: 'statusLabel', label: 'Durum' },
    { key: 'message', label: 'Bulgu' },
    { key: 'amount', label: INFLATION_FIGURE_LABELS.checkBalance, type: 'para' },
    { key: 'basis', label: 'Dayanak' },
  ],
  rows: checks.map(({ title, statusLabel, message, basis, figure }) => ({
    title,
    statusLabel,
    message,
    basis,
    amount: figureCell(figure),
  })),
});

function keyFigures({
  coefficient,
  estimatedEffect,
  recordedEffect,
  netMonetaryPosition,
}: EnflasyonView): ReportItem[] {
  const { baseMonth, baseIndex, endMonth, endIndex, value } = coefficient;
  const labels = INFLATION_FIGURE_LABELS;
  // The recorded effect can be absent; the && then hands on the empty value instead of calling
  // figureCell with it. The coefficient sets its own number of decimals, as rounding it like an
  // ordinary number could hide the digits that matter.
  return [
    { label: `Yİ-ÜFE ${baseMonth}`, value: figureCell(baseIndex), type: 'sayi' },
    { label: `Yİ-ÜFE ${endMonth}`, value: figureCell(endIndex), type: 'sayi' },
    { label: labels.coefficient, value: figureCell(value), type: 'sayi', decimals: COEFFICIENT_PLACES },
    { label: labels.estimatedEffect, value: figureCell(estimatedEffect), type: 'para' },
    { label: labels.recordedEffect, value: recordedEffect && figureCell(recordedEffect), type: 'para' },
    { label: labels.netMonetaryPosition, value: figureCell(netMonetaryPosition), type: 'para' },
  ];
}

/**
 * One column holds percentages as well as plain ratios, so the format is picked per cell from the
 * figure's unit. That is also why the ratio columns have no type and set their alignment
 * themselves.
 */
const ratioCell = (figure: FigureDto): ReportCell =>
  textCell(figure, figure.unit === 'yuzde' ? formatPercent : formatRatio);

const ratioTable = ({ ratios }: EnflasyonView): ReportSection => ({
  type: 'table',
  heading: 'Raporlanan ve düzeltilmiş oranlar',
  columns: [
    { key: 'name', label: 'Oran' },
    { key: 'reported', label: 'Raporlanan', align: 'right' },
    { key: 'adjusted', label: 'Düzeltilmiş', align: 'right' },
  ],
  rows: ratios.map(({ name, reported, adjusted }) => ({
    name,
    reported: ratioCell(reported),
    adjusted: ratioCell(adjusted),
  })),
});

/**
 * The two counts are plain numbers and go in as they are; only the total is a figure and has to
 * pass through figureCell.
 */
const groupTable = ({ groups }: EnflasyonView): ReportSection => ({
  type: 'table',
  heading: 'Parasal ve parasal olmayan kalemler',
  columns: [
    { key: 'label', label: 'Grup' },
    { key: 'lineCount', label: 'Hesap', type: 'tamsayi' },
    { key: 'unverifiedCount', label: 'Doğrulanmalı', type: 'tamsayi' },
    { key: 'total', label: 'Toplam', type: 'para' },
  ],
  rows: groups.map(({ label, lineCount, unverifiedCount, total }) => ({
    label,
    lineCount,
    unverifiedCount,
    total: figureCell(total),
  })),
});

/** A main account's sub-accounts share its class; a thousand customers would only fill pages. */
function accountTable({ lines }: EnflasyonView): ReportSection {
  // Groups come out in the order in which their codes are first met, which depends on the lines;
  // hence the sort further down.
  const mainAccounts = [...Map.groupBy(lines, ({ code }) => anaHesapKodu(code))]
    .map(([code, own]) => {
      // The line with the lowest code speaks for its group, so the result doesn't hang on the
      // order of the lines. If 120.02 and 120.01 fall under one main code, 120.01 is taken. The
      // reduce needs no start value because groupBy makes no empty groups.
      const first = own.reduce((least, line) => (compareText(line.code, least.code) < 0 ? line : least));
      return { code, own, first };
    })
    .sort((a, b) => compareText(a.first.code, b.first.code));
  // Class, verification and note come from that first line alone, while the balance is summed over
  // all lines of the group in minor units, a missing balance adding 0. The name in the standard
  // chart wins over the one on the line.
  return {
    type: 'table',
    heading: 'Ana hesapların sınıfları',
    columns: [
      { key: 'code', label: 'Hesap' },
      { key: 'name', label: 'Hesap adı', weight: 0.9 },
      { key: 'classLabel', label: 'Sınıf', weight: 1.6 },
      { key: 'balance', label: 'Bakiye', type: 'para' },
      { key: 'verification', label: 'Doğrulama' },
      { key: 'note', label: 'Not' },
    ],
    rows: mainAccounts.map(({ code, own, first }) => ({
      code,
      classLabel: first.classLabel,
      name: tekduzenAccount(code)?.name ?? first.name,
      balance: sumMinor(own.map(({ balance }) => toMinor(balance.value ?? 0))),
      verification: CLASS_VERIFICATION_LABELS[first.verification],
      note: first.note ?? EMPTY_VALUE,
    })),
    source: 'Analiz çalıştırmasının mizanı; bilançodaki tarafının tersine bakiye veren hesap eksi yazılır.',
  };
}
