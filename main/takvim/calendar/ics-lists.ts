/*
 * Turns either the tax calendar or the office's period work into one common event list for the
 * .ics export. Both builders take the rows of an existing view, make a candidate of each with a
 * key, a day, a title and a description, and note a reason if it can't be exported. The split at
 * the end then parts events from skipped records by that reason alone. Past tax deadlines that the
 * filter hides are only counted and never become candidates.
 */
import type { InputOf } from '#shared/contracts/define.ts';
import type { DonemIsleriView } from '#shared/contracts/takvim/ofis-views.ts';
import type { uyumIcsAktar } from '#shared/contracts/takvim/vergi-takvimi.ts';
import { localDateIso } from '#shared/dates/iso-date.ts';
import { isTaxDeadline } from '#shared/parametre/tax-deadline.ts';
import { OFIS_WORK_STAGE_LABELS } from '#shared/takvim/ofis/vocabulary.ts';
import { type IcsEtkinligi, icsTarihGecerliMi } from '#shared/takvim/vergi/ics.ts';
import { getCompany } from '../../db/stores/sirket/companies.ts';
import type { HandlerContext } from '../../router/context.ts';
import { viewOptions } from '../ofis/data.ts';
import { buildDonemIsleriView } from '../ofis/work-view.ts';
import { buildTakvim } from './view.ts';

type Choice = InputOf<typeof uyumIcsAktar>;

export interface EventList {
  etkinlikler: IcsEtkinligi[];
  atlananlar: { baslik: string; neden: string }[];
  /**
   * Counted apart from atlananlar: these rows were left out by the user's filter and get no reason
   * of their own.
   */
  gizlenenGecmis: number;
  takvimAdi: string;
  dosyaAdi: string;
  hatirlatmaMetni: string;
}

/** An event, or why it isn't written. */
type Candidate = IcsEtkinligi & { neden: string | null };

/**
 * Each candidate lands in exactly one of the two lists, in its original order; a null reason makes
 * it an event.
 */
const sorted = (candidates: readonly Candidate[]) => ({
  etkinlikler: candidates.filter(({ neden }) => !neden),
  atlananlar: candidates.flatMap(({ baslik, neden }) => (neden ? { baslik, neden } : [])),
});

/**
 * Lines without a value vanish with their label, so a deadline without a period has no empty
 * 'Dönem' line. The order is that in which the caller writes the labels.
 */
const facts = (lines: Readonly<Record<string, string | null>>) =>
  Object.entries(lines)
    .flatMap(([label, value]) => (value ? `${label}: ${value}` : []))
    .join('\n');

export function hazirlaTakvim(
  ctx: HandlerContext,
  { year, month, taxType, companyId, gecmis }: Choice,
): EventList {
  const asOf = localDateIso(ctx.nowDate);
  const { items, suzgec } = buildTakvim(ctx, { year, month, taxType, companyId, asOf });
  // Repeats go first, so that they don't swell the count of hidden past rows, which is the
  // difference between `deadlines` and `kept`.
  const deadlines = items.filter(({ isRepeat }) => !isRepeat);
  const kept = deadlines.filter(({ phase }) => gecmis || phase !== 'gecmis');
  const company = suzgec?.sirketAdi;
  /** Of a day that only one company has. */
  const nameOf = (id: string | null) => id && getCompany(ctx.db, id)?.name;
  // With a company filter its id is part of the key, so the same deadline exported for two
  // companies gets two keys. The file name takes the year of today if none is chosen: year 2026
  // and month 3 give 'vergi-takvimi-2026-03.ics', no month gives 'vergi-takvimi-2026.ics'.
  return {
    ...sorted(
      kept.map((item) => ({
        anahtar: ['vt', item.id, companyId].filter(Boolean).join('-'),
        tarih: item.dueDate,
        baslik: `${isTaxDeadline(item) ? 'Son gün: ' : ''}${item.title}${item.periodLabel ? ` (${item.periodLabel})` : ''}`,
        aciklama: `${facts({
          'Vergi türü': item.taxType,
          Dönem: item.periodLabel,
          Dayanak: item.basis,
          Kaynak: item.sourceLabel,
          Şirket: company || nameOf(item.companyId) || 'genel takvim (şirkete göre süzülmedi)',
        })}\nGenel süreleri gösterir; kesin tarih için GİB Vergi Takvimi esas alınır.`,
        neden: icsTarihGecerliMi(item.dueDate) ? null : 'Son gün tarihi geçerli bir takvim günü değil.',
      })),
    ),
    gizlenenGecmis: deadlines.length - kept.length,
    takvimAdi: company ? `Vergi Takvimi · ${company}` : 'Vergi Takvimi',
    dosyaAdi: `vergi-takvimi-${year ?? asOf.slice(0, 4)}${month ? `-${String(month).padStart(2, '0')}` : ''}.ics`,
    hatirlatmaMetni: 'Vergi son günü yaklaşıyor',
  };
}

/**
 * The first reason that fits wins, so archived work that is also completed is reported as
 * archived. Null means that the work is exported.
 */
function skipReason(
  {
    work: { status, stage, dueDate },
    phase,
    isSettled,
  }: Pick<DonemIsleriView['items'][number], 'work' | 'phase' | 'isSettled'>,
  { from, to }: Choice,
): string | null {
  if (status !== 'aktif') return 'İş arşivde.';
  if (stage === 'tamamlandi') return 'İş tamamlandı; yaklaşan son gün değil.';
  // Has to precede the range check, which compares days as text and needs a real ISO date.
  if (!icsTarihGecerliMi(dueDate)) return 'Vade tarihi yok ya da geçerli bir takvim günü değil.';
  if (isSettled) return 'Beyanı verildi ve vergisi ödendi; yaklaşan son gün değil.';
  if (!phase) return 'İş artık ofisin değil.';
  // Both ends belong to the range and a missing one leaves that side open: with `to` at
  // 2026-03-31, work due that day stays and work due on 2026-04-01 is skipped.
  return (from && dueDate < from) || (to && dueDate > to) ? 'Vade seçili tarih aralığının dışında.' : null;
}

/**
 * Unlike the tax calendar, this list hides no past rows silently: work outside the chosen days
 * shows up among the skipped with its reason, hence the fixed 0 below.
 */
export function hazirlaDonemIsleri(ctx: HandlerContext, choice: Choice): EventList {
  const { items, asOf } = buildDonemIsleriView(ctx.db, viewOptions(choice, ctx));
  return {
    ...sorted(
      items.map(({ work, phase, isSettled, companyName, assigneeName, reviewerName }) => ({
        anahtar: `dis-${work.id}`,
        tarih: work.dueDate,
        baslik: `${companyName}: ${work.title}`,
        aciklama: facts({
          Mükellef: companyName,
          'Vergi türü': work.taxType,
          Dönem: work.periodLabel,
          Dayanak: work.dueBasis,
          Aşama: OFIS_WORK_STAGE_LABELS[work.stage],
          Sorumlu: assigneeName ?? 'Atanmadı',
          'Kontrol eden': reviewerName ?? 'Atanmadı',
        }),
        neden: skipReason({ work, phase, isSettled }, choice),
      })),
    ),
    gizlenenGecmis: 0,
    takvimAdi: 'Dönem İş Listesi',
    dosyaAdi: `donem-is-listesi-${asOf}.ics`,
    hatirlatmaMetni: 'Dönem işinin son günü yaklaşıyor',
  };
}
