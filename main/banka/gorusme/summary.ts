/*
 * Condenses a bank file into an executive summary: a score, findings with a severity and a target
 * screen, and steps to take. Small builders each turn one part of the file into a list of items,
 * empty when there is nothing to report, and bankaHazirlikOzeti joins them. A file without an
 * analysis takes a shorter path that gives only the reason. Nothing is measured here; figures and
 * texts come from the file.
 */
import { shortNumber } from '#shared/banka/rating/texts.ts';
import { BANK_ROUTES } from '#shared/banka/routes.ts';
import type { BankFile } from '#shared/contracts/banka/gorusme.ts';
import { BANK_FILE_REPORT_CODE } from '#shared/rapor/codes.ts';
import { buildExecutiveSummary } from '#shared/rapor/degerlendirme/build.ts';
import { adimOlustur, hedef, kisalt, maddeOlustur } from '#shared/rapor/degerlendirme/items.ts';
import {
  type AttentionItem,
  type ExecutiveSummary,
  FINANS,
  MALI_MUSAVIR,
} from '#shared/rapor/degerlendirme/summary.ts';
import { companyLabel } from '#shared/sirket/companies/company-label.ts';
import { EMPTY_VALUE, quotedText } from '#shared/text/display.ts';
import { formatRatioValue } from '#shared/text/ratio-value.ts';
import { fromFigureDto } from '#shared/wire/figure-dto.ts';

const EQUITY_RATIOS = hedef(BANK_ROUTES.file, { referans: 'Oranlar' });

const insolvencyItems = ({ insolvency }: BankFile): AttentionItem[] =>
  insolvency
    ? [
        maddeOlustur('kritik', insolvency.text, {
          etki: fromFigureDto(insolvency.equity),
          hedef: EQUITY_RATIOS,
          sorumlu: MALI_MUSAVIR,
        }),
      ]
    : [];

/**
 * Findings that someone must act on carry an owner; the unmeasured case has none and is marked
 * zorunlu instead.
 */
function covenantItems({ name, metricCode, result }: BankFile['covenants'][number]): AttentionItem[] {
  const target = { hedef: hedef(BANK_ROUTES.covenants, { referans: `Kovenant: ${name}` }) };
  const owned = { ...target, sorumlu: FINANS };
  // There is no default branch on purpose of type checking: with strict checks, a new result value
  // makes the compiler ask for its own case.
  switch (result) {
    case 'ihlal':
      return [
        maddeOlustur(
          'kritik',
          `${name}: kovenant ihlal durumunda; bankayla görüşmeden önce açıklaması hazırlanmalı.`,
          owned,
        ),
      ];
    case 'sinirda':
      return [maddeOlustur('yuksek', `${name}: kovenant sınırda; eşiğe yaklaşan oranı izleyin.`, owned)];
    case 'olculemedi':
      return [
        maddeOlustur(
          'orta',
          `${name}: ölçülemedi, çünkü ${metricCode} oranı bu çalıştırmada hesaplanamadı.`,
          { ...target, zorunlu: true },
        ),
      ];
    // A covenant that is met needs no attention, so flatMap adds nothing for it.
    case 'uygun':
      return [];
  }
}

const criticalRatioItems = ({ ratios }: BankFile): AttentionItem[] =>
  ratios.flatMap(({ name, unit, figure, bandLabel, oncelik }) =>
    oncelik && figure.value
      ? maddeOlustur(
          oncelik,
          `${name} ${bandLabel?.toLocaleLowerCase('tr')} bantta: ${quotedText(figure, formatRatioValue(unit, figure.value))}.`,
          { hedef: hedef(BANK_ROUTES.file, { referans: `Oran: ${name}` }), sorumlu: FINANS },
        )
      : [],
  );

/** What a test supposes hasn't happened: it makes no company graver than its records do. */
function stressItems({
  name,
  breachNote,
  missing,
  absent,
}: BankFile['stress']['outcomes'][number]): AttentionItem[] {
  // Both kinds of item below carry agirlik 'orta', even the breach raised as 'yuksek'.
  const target = {
    agirlik: 'orta' as const,
    hedef: hedef(BANK_ROUTES.file, { referans: `Stres: ${name}` }),
  };
  // A breach comes first: a test with both a breach and a missing input yields only the breach
  // item.
  if (breachNote)
    return [
      maddeOlustur('yuksek', `${name} stres testinde eşik aşılıyor: ${kisalt(breachNote, 180)}`, target),
    ];
  // A test that couldn't be worked out is reported unless it is flagged absent, in which case it
  // is passed over.
  return missing && !absent
    ? [
        maddeOlustur('orta', `${name} stres testi hesaplanamadı: ${kisalt(missing, 160)}`, {
          ...target,
          zorunlu: true,
        }),
      ]
    : [];
}

function scoreOf({ figure, components }: BankFile['prep']) {
  // Only null counts as no score; a score of zero goes on and is shown. The caller spreads this
  // result, so the findings are still listed beside the reason.
  if (figure.value === null) return { eksikNeden: 'Hazırlık puanı hesaplanamadı.' };
  // At most the first four components are named, each as label, score and maximum, such as "X
  // 12/25"; an unscored one shows the empty mark in place of the number.
  const named = components
    .slice(0, 4)
    .map(({ label, score, max }) => `${label} ${shortNumber(score ?? EMPTY_VALUE)}/${max}`);
  // The note is optional, and filtering before the join keeps an absent one from leaving a
  // trailing space.
  return {
    puan: fromFigureDto(figure),
    puanEtiketi: 'Banka hazırlık puanı',
    yargiEk: [`Hazırlık puanı ${named.join(', ')} bileşenlerinden oluşur.`, figure.note]
      .filter(Boolean)
      .join(' '),
  };
}

export function bankaHazirlikOzeti(file: BankFile): ExecutiveSummary {
  const { company, run, packVersions } = file;
  const period = run ? `${run.periodLabel}, sürüm ${run.runNo}` : 'analiz yok';
  const common = {
    kod: BANK_FILE_REPORT_CODE,
    konu: 'Banka hazırlığı',
    kapsam: `${companyLabel(company)}; dönem ${period}; model paketleri ${packVersions.models}, hazırlık skoru ${packVersions.prepScore}.`,
  };
  // Returning here keeps the score, ratio and stress parts from being read for a file that has no
  // analysis behind it.
  if (!file.available)
    return buildExecutiveSummary({
      ...common,
      eksikNeden: file.reason ?? 'Banka hazırlık skoru için analiz çalıştırması gerekir.',
      bulgular: [],
      dayanak: ['Hazırlık (PREP) skoru kuralları'],
    });
  // Findings are gathered from insolvency, ratio notes, covenants, ratios and stress tests in that
  // order. The steps begin with the one for insolvency, if there is any, followed by at most three
  // improvements: five improvements and an insolvency give four steps.
  return buildExecutiveSummary({
    ...common,
    ...scoreOf(file.prep),
    bulgular: [
      ...insolvencyItems(file),
      ...file.ratioNotes.map((text) =>
        maddeOlustur('orta', text, {
          hedef: hedef(BANK_ROUTES.file, { referans: 'Oranlar' }),
          zorunlu: true,
        }),
      ),
      ...file.covenants.flatMap(covenantItems),
      ...criticalRatioItems(file),
      ...file.stress.outcomes.flatMap(stressItems),
    ],
    yol: [
      ...(file.insolvency
        ? [adimOlustur(file.insolvency.step, { hedef: EQUITY_RATIOS, sorumlu: MALI_MUSAVIR })]
        : []),
      ...file.improvements.slice(0, 3).map(({ title, current, target, component }) =>
        adimOlustur(`${title}: şu an ${current}, hedef ${target}.`, {
          hedef: hedef(BANK_ROUTES.file, { referans: `Hazırlık bileşeni: ${component}` }),
          sorumlu: FINANS,
        }),
      ),
    ],
    dayanak: ['Hazırlık (PREP) skoru bileşenleri', 'Kovenant ölçümleri ve stres testleri'],
    uyarilar: file.disclaimers.slice(0, 1),
  });
}
