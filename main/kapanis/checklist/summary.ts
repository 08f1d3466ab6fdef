/*
 * Turns a finished closing checklist into the executive summary of its report. Without a usable
 * checklist the summary holds just the reason. Otherwise the items not done become both findings
 * and steps to take, those that couldn't be determined become findings alone, and the rest are
 * left out. Each finding and step links back to its row in the checklist of the same run.
 */
import { isLeftToYearEnd } from '#engine/bulgu/of-views.ts';
import type { KapanisView } from '#shared/contracts/kapanis/analiz-kapanis.ts';
import { CLOSING_CHECKLIST_ROUTE } from '#shared/kapanis/closing-checklist.ts';
import { KAPANIS_KONTROL_REPORT_CODE } from '#shared/rapor/codes.ts';
import { buildExecutiveSummary } from '#shared/rapor/degerlendirme/build.ts';
import { adimOlustur, hedef, kisalt, maddeOlustur, surumMetni } from '#shared/rapor/degerlendirme/items.ts';
import {
  type AttentionItem,
  type ExecutiveSummary,
  MALI_MUSAVIR,
} from '#shared/rapor/degerlendirme/summary.ts';
import { EMPTY_VALUE } from '#shared/text/display.ts';
import { fromFigureDto } from '#shared/wire/figure-dto.ts';

type Item = KapanisView['items'][number];

/**
 * Applies to the messages of findings; the recommendations in the steps are cut at the default
 * length of kisalt.
 */
const MESSAGE_LENGTH = 200;
const BASIS_COUNT = 4;
/**
 * Spread into steps and findings alike, so that both name the same deadline and the same person
 * responsible.
 */
const BEFORE_CLOSING = { sure: 'Dönem kapanışından önce', sorumlu: MALI_MUSAVIR };

export function kapanisKontrolOzeti(view: KapanisView, companyLabel: string): ExecutiveSummary {
  const { state, run, items } = view;
  const subject = {
    kod: KAPANIS_KONTROL_REPORT_CODE,
    konu: 'Kapanış kontrol listesi',
    kapsam: scopeOf(view, companyLabel),
  };
  // The view's own message says why there is no checklist; the fixed text serves only where that
  // message is null.
  if (state !== 'var' || !run)
    return buildExecutiveSummary({
      ...subject,
      eksikNeden: view.message ?? 'Kapanış kontrolü için analiz çalıştırması gerekir.',
      bulgular: [],
      dayanak: ['Kapanış kontrol listesi kuralları'],
    });

  // The bases are taken in item order: empty ones are dropped, repeats are merged, and then the
  // list is cut. Six items with five different bases thus show the first four. Cutting before
  // merging could leave fewer than four.
  return buildExecutiveSummary({
    ...subject,
    bulgular: items.flatMap((item) => attentionTo(item, run.id) ?? []),
    yol: items
      .filter(({ status }) => status === 'yapilmamis')
      .map((item) =>
        adimOlustur(`${item.title}: ${kisalt(item.recommendation)}`, {
          hedef: targetOf(item, run.id),
          ...BEFORE_CLOSING,
        }),
      ),
    yargiEk: view.quality.headline,
    dayanak: [...new Set(items.map(({ basis }) => basis).filter(Boolean))].slice(0, BASIS_COUNT),
    uyarilar: [view.note],
  });
}

/**
 * Run 3 of an interim period gives "company; dönem label, sürüm 3; version text; ara dönem
 * kapanışı." Without a run the version part is missing, and without a label the display's empty
 * value stands in.
 */
function scopeOf({ periodLabel, run, interim }: KapanisView, companyLabel: string): string {
  const version = run ? `, sürüm ${run.runNo}; ${surumMetni(run)}` : '';
  return `${companyLabel}; dönem ${periodLabel ?? EMPTY_VALUE}${version}${interim ? '; ara dönem kapanışı' : ''}.`;
}

const targetOf = ({ code, title }: Item, runId: string) =>
  hedef(CLOSING_CHECKLIST_ROUTE, { parametreler: { calistirma: runId }, satir: code, referans: title });

function attentionTo(item: Item, runId: string): AttentionItem | null {
  const { status, title, impact } = item;
  const message = kisalt(item.message, MESSAGE_LENGTH);
  const target = { hedef: targetOf(item, runId) };
  // An item that the trial balance can't settle is a finding of medium weight, marked zorunlu,
  // with neither deadline nor amount.
  if (status === 'belirlenemedi')
    return maddeOlustur('orta', `${title} mizandan belirlenemedi: ${message}`, { ...target, zorunlu: true });
  if (status !== 'yapilmamis') return null;
  // Work that may wait for the year's end weighs 'orta', other undone work 'yuksek'. The amount is
  // added only if the impact has a value, so an unknown impact isn't shown as a figure.
  return maddeOlustur(
    isLeftToYearEnd(item) ? 'orta' : 'yuksek',
    `${title} yapılmamış görünüyor: ${message}`,
    {
      ...target,
      ...BEFORE_CLOSING,
      ...(impact?.value && { etki: fromFigureDto(impact) }),
    },
  );
}
