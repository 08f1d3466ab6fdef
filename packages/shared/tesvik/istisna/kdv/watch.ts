// A machine bought free of VAT stays with its buyer, and at its purpose: for research for some calendar years, under an
// investment certificate as long as the certificate says.
import { missingMoney, moneyFigure } from '../../../bordro/calculation.ts';
import { type Decimal, ZERO } from '../../../money/decimal.ts';
import { type Figure, figure, missing } from '../../../money/figure.ts';
import { src } from '../../../money/source-ref.ts';
import type { ParameterUseSummary } from '../../../parametre/uses.ts';
import type { ParameterSet } from '../../../parametre/versions.ts';
import { formatDateTR } from '../../../text/dates.ts';
import { ISTISNA_KODLARI } from '../catalogue.ts';
import { begin, type Rate, rateOf, type WizardContext } from './calculation.ts';
import type { MachineWatch, WatchState } from './result.ts';
import type { ExemptionRateKind, KdvWizard, MachineKind } from './vocabulary.ts';

/**
 * Goes out with each watch whatever its state, because exposureVat holds the tax alone.
 */
export const WATCH_PENALTY_NOTE =
  'Vergi ziyaı cezası ve gecikme faizi bu pakette hesaplanmaz (ceza oranı ve faiz kaynağı parametre olarak doğrulanmadı). Zamanaşımı, verginin tarhini gerektiren durumun meydana geldiği tarihi izleyen takvim yılının başından başlar.';

export interface MachineEvent {
  /**
   * Compared as text with the delivery date and the window's end, so it has to be a full
   * yyyy-mm-dd.
   */
  date: string;
  /** A sale, a transfer or a use for another purpose. */
  kind: string;
  note?: string | null | undefined;
}

/** Under which the machine was bought: art. 13/m for research, or art. 13/d. */
export type MachineExemption = Extract<KdvWizard, 'm13' | 'd13'>;

/** What the ministry allows (KDV Genel Uygulama Tebliği, II/B-5.1). */
export const ALLOWED_HANDOVER =
  'Bakanlığın iznine tabi olmayan satışta ve izniyle, listesinde aynı makine bulunan başka bir belge sahibine devirde aranmaz.';

/**
 * Serves twice for art. 13/d: as the warning of evaluateMachineWatch and as the note of a breached
 * line.
 */
const EVENT_UNDER_CERTIFICATE = `Satış, devir ya da amaç dışı kullanım olayı var: yatırım, teşvik belgesinde öngörüldüğü gibi gerçekleşmezse zamanında alınmayan KDV alıcıdan, vergi ziyaı cezası ve gecikme faiziyle birlikte aranır (KDVK md. 13/d). ${ALLOWED_HANDOVER} Belgenizle karşılaştırın.`;

export const CERTIFICATE_CANCELLED =
  'Teşvik belgesi iptal edildi: zamanında alınmayan KDV alıcıdan, vergi ziyaı cezası ve gecikme faiziyle birlikte aranır (KDVK md. 13/d).';

const LEGAL_CODE = ISTISNA_KODLARI.elde_tutma_yil;

/**
 * Reads the version in force on the delivery day, not today's, so a later change of the law
 * doesn't move a running window. Without a version the figure has no value but names the missing
 * code, and the watch ends up as hesaplanamadi.
 */
function holdingYears({ reader }: WizardContext, deliveryDate: string): Figure {
  const years = reader.decimal(LEGAL_CODE, deliveryDate);
  return years
    ? figure(years, [reader.source(LEGAL_CODE, deliveryDate)], { unit: 'adet', note: 'Takvim yılı sayısı.' })
    : missing(
        `${LEGAL_CODE} parametresinin ${formatDateTR(deliveryDate)} tarihinde geçerli sürümü defterde yok; izleme süresi hesaplanamadı.`,
        [],
        [LEGAL_CODE],
        'adet',
      );
}

/** Art. 13/d knows no term: the investment has to be carried out as its certificate says. */
const NO_TERM = 'KDVK md. 13/d süre öngörmez: yatırım, belgede öngörüldüğü gibi gerçekleşmelidir.';

/**
 * The order matters: without an end nothing can be judged, and a breach stays one after the window
 * has closed. The last day still belongs to the window, so a watch ending 2027-12-31 is over from
 * 2028-01-01. Without a today it never counts as over.
 */
function stateOf(endDate: string | null, breached: boolean, today: string | null): WatchState {
  if (!endDate) return 'hesaplanamadi';
  if (breached) return 'ihlal';
  return today && today > endDate ? 'tamamlandi' : 'izleniyor';
}

/**
 * Without a breach the answer is zero even if the price or the rate is unknown; these are asked
 * for only once there is something to claim. A base of 1,000,000 at a rate of 0.20 gives 200,000.
 */
function exposureOf(breached: boolean, exemptBase: Figure, { code, value: rate }: Rate): Figure {
  if (!breached)
    return moneyFigure(ZERO, [], 'Pencere içinde satış, devir ya da amaç dışı kullanım olayı kaydı yok.');
  if (!exemptBase.value)
    return missingMoney(
      'İstisna kapsamındaki bedel bilinmediği için alıcıdan aranacak KDV hesaplanamadı.',
      exemptBase.missing,
    );
  if (!rate)
    return missingMoney(
      `${code} parametresinin teslim tarihinde geçerli sürümü defterde yok; alıcıdan aranacak KDV hesaplanamadı.`,
      [code],
    );
  return moneyFigure(
    exemptBase.value.times(rate),
    [src('hesap', 'zamaninda-alinmayan', 'Zamanında alınmayan KDV')],
    'Olay anındaki makine değerine göre değil, istisna uygulanan teslim bedeline göre hesaplandı; ceza ve faiz hariçtir.',
  );
}

/**
 * Judges one delivery against its events. Besides returning the watch it pushes at most one
 * warning to ctx.warnings, however many events break the term. The rate has to be that of the
 * delivery day, as the exposure is the VAT not charged then.
 */
export function evaluateMachineWatch(
  ctx: WizardContext,
  deliveryDate: string,
  events: readonly MachineEvent[],
  today: string | null,
  exemptBase: Figure,
  rate: Rate,
  exemption: MachineExemption = 'm13',
): MachineWatch {
  const hasTerm = exemption === 'm13';
  // For art. 13/d the figure is empty by law and not for want of a parameter; notCalculable keeps
  // the two apart.
  const years: Figure = hasTerm
    ? holdingYears(ctx, deliveryDate)
    : { ...missing(NO_TERM, [], [], 'adet'), notCalculable: true };
  const deliveryYear = Number(deliveryDate.slice(0, 4));
  // Three years after a delivery in 2024 give 2027-12-31, whatever the day of the delivery. Stays
  // null when the years are unknown.
  const endDate = years.value && `${years.value.plus(deliveryYear).toFixed(0)}-12-31`;
  // The delivery year counts too: the window starts with it, the years with the next one.
  const isInside = (date: string) =>
    date >= deliveryDate && (hasTerm ? endDate !== null && date <= endDate : true);
  // Events before the delivery or after the end break nothing, but are still listed below with
  // insideWindow false. If the end of an art. 13/m window is unknown, no event counts as inside.
  const breached = events.some(({ date }) => isInside(date));
  if (breached)
    ctx.warnings.push(
      hasTerm
        ? 'İzleme penceresi içinde satış, devir ya da amaç dışı kullanım olayı var: zamanında alınmayan KDV alıcıdan, vergi ziyaı cezası ve gecikme faiziyle birlikte aranır (KDVK md. 13).'
        : EVENT_UNDER_CERTIFICATE,
    );
  // For research, startDate is the first counted year and not the first guarded day: a machine
  // delivered on 2024-05-10 shows 2025-01-01, yet its sale on 2024-12-01 is a breach. Art. 13/d
  // bypasses stateOf, which would take its null end for a missing parameter.
  return {
    startDate: hasTerm ? `${deliveryYear + 1}-01-01` : deliveryDate,
    endDate,
    years,
    state: hasTerm ? stateOf(endDate, breached, today) : breached ? 'ihlal' : 'izleniyor',
    events: events.map(({ date, kind, note }) => ({
      date,
      kind,
      insideWindow: isInside(date),
      note: note ?? null,
    })),
    exposureVat: exposureOf(breached, exemptBase, rate),
    penaltyNote: WATCH_PENALTY_NOTE,
  };
}

/** A machine that was saved with its run. */
export interface MachineLine {
  id: string;
  label: string;
  kind: MachineKind;
  /**
   * Null when no price was entered; the state is still found, but the exposure of a breach stays
   * unknown.
   */
  amount: Decimal | null;
  /**
   * Taken as the delivery date: it opens the window and picks the versions of both the holding
   * years and the VAT rate.
   */
  purchaseDate: string;
  rate?: ExemptionRateKind | undefined;
  /** Art. 13/m where nothing else is said. */
  exemption?: MachineExemption | undefined;
  /** On the list of what is exempt; none when nobody looked. */
  inList?: boolean | null | undefined;
  /** The run found the purchase taxable. */
  taxed?: boolean | undefined;
  /** The day on which its investment certificate was cancelled. */
  cancelledOn?: string | null | undefined;
  /**
   * Counts only together with eventDate; one without the other is no event.
   */
  eventKind?: string | null | undefined;
  eventDate?: string | null | undefined;
}

/**
 * A single line can be outside the watch; izleme_yok below is said of the whole set, when none of
 * its lines is watched.
 */
export type MachineLineState = WatchState | 'izleme_disi';
export type MachineOverall = WatchState | 'izleme_yok';

export interface MachineLineResult {
  id: string;
  label: string;
  kind: MachineKind;
  watched: boolean;
  startDate: string | null;
  /**
   * Null in three cases: the line isn't watched, it falls under art. 13/d, or the holding years
   * are unknown.
   */
  endDate: string | null;
  state: MachineLineState;
  exposureVat: Figure;
  note: string;
}

export interface MachineLinesResult extends ParameterUseSummary {
  lines: MachineLineResult[];
  totalExposureVat: Figure;
  overall: MachineOverall;
}

/**
 * For lines under art. 13/m without a cancelled certificate; evaluateLine words the others itself.
 */
const WATCH_NOTES: Readonly<Record<WatchState, string>> = {
  ihlal:
    'Pencere içinde satış, devir ya da amaç dışı kullanım var: zamanında alınmayan KDV alıcıdan ceza ve faizle aranır.',
  tamamlandi: 'İzleme süresi doldu ve pencere içinde olay kaydı yok.',
  izleniyor: 'İzleme sürüyor: süre bitene kadar satış, devir ya da amaç dışı kullanım olursa kaydedin.',
  hesaplanamadi: 'İzleme süresi parametresi defterde yok; pencere hesaplanamadı.',
};

/**
 * Null means that the line has to be watched. Only an explicit false for inList takes it out; null
 * or undefined, where nobody looked, keeps it in.
 */
function whyUnwatched({ kind, taxed, inList }: MachineLine): string | null {
  if (kind === 'aksam') return 'Kapsam dışı aksam / parça: KDV faturada ödendi, izleme gerekmez.';
  if (kind === 'kullanilmis') return 'Kullanılmış makine: istisna dışı, izleme gerekmez.';
  if (inList === false) return 'Listede olmayan makine: KDV faturada ödendi, izleme gerekmez.';
  return taxed ? 'Kayıttaki alımda istisna uygulanmadı: KDV ödendi, izleme gerekmez.' : null;
}

function evaluateLine(ctx: WizardContext, line: MachineLine, today: string): MachineLineResult {
  const { id, label, kind, amount, purchaseDate, eventKind, eventDate, exemption, cancelledOn } = line;
  const unwatched = whyUnwatched(line);
  // Leaves before any event is read, so the sale of a machine bought with VAT is no breach and its
  // exposure is a known zero.
  if (unwatched)
    return {
      id,
      label,
      kind,
      watched: false,
      startDate: null,
      endDate: null,
      state: 'izleme_disi',
      exposureVat: moneyFigure(ZERO, [], 'Bu kalem istisna kapsamında olmadığı için izleme konusu değildir.'),
      note: unwatched,
    };
  // A cancellation is treated as one more event. Its date is the later of the cancellation and the
  // purchase: cancelled on 2025-01-01 and bought on 2025-03-01, it counts on 2025-03-01. Left on
  // the earlier day it would lie before the delivery and break nothing.
  const events = [
    ...(eventKind && eventDate ? [{ kind: eventKind, date: eventDate }] : []),
    // What was bought after it was never free of tax.
    ...(cancelledOn
      ? [{ kind: 'belge_iptali', date: [cancelledOn, purchaseDate].sort()[1] ?? purchaseDate }]
      : []),
  ];
  const exemptBase = amount
    ? moneyFigure(amount, [src('kayit', id, label)])
    : missingMoney(`"${label}" bedeli girilmedi.`, [label]);
  const rate = rateOf(ctx, line.rate, purchaseDate);
  const watch = evaluateMachineWatch(ctx, purchaseDate, events, today, exemptBase, rate, exemption);
  const { startDate, endDate, state, exposureVat } = watch;
  return {
    id,
    label,
    kind,
    watched: true,
    startDate,
    endDate,
    state,
    exposureVat,
    note: cancelledOn
      ? CERTIFICATE_CANCELLED
      : exemption === 'd13'
        ? state === 'ihlal'
          ? EVENT_UNDER_CERTIFICATE
          : NO_TERM
        : WATCH_NOTES[state],
  };
}

/**
 * Adds up the breached lines only. If one of them has no amount the total is unknown too, since a
 * partial sum would pass for the whole claim; what each lacks is handed on.
 */
function totalExposure(lines: readonly MachineLineResult[]): Figure {
  const breached = lines.filter(({ state }) => state === 'ihlal');
  if (breached.some(({ exposureVat }) => !exposureVat.value))
    return missingMoney(
      "İhlal kalemlerinden en az birinin alıcıdan aranacak KDV'si hesaplanamadı.",
      breached.flatMap(({ exposureVat }) => exposureVat.missing ?? []),
    );
  // Each breached line becomes a source of the total with its own amount. The fallback to ZERO
  // only satisfies the type, as empty values have returned above.
  const parts = breached.map(({ id, label, exposureVat }) => ({
    ...src('kayit', id, label),
    amount: exposureVat.value ?? ZERO,
  }));
  return moneyFigure(
    parts.reduce((sum, { amount }) => sum.plus(amount), ZERO),
    parts,
  );
}

/** The gravest state speaks for all. */
const STATES_BY_WEIGHT: readonly WatchState[] = ['ihlal', 'hesaplanamadi', 'izleniyor', 'tamamlandi'];

/**
 * All lines share one context, and the reader's summary is taken after they have made their
 * lookups. The warnings gathered on the context aren't returned; each line's note speaks for it.
 * An empty list gives izleme_yok and a total of zero.
 */
export function evaluateMachineLines(
  machines: readonly MachineLine[],
  set: ParameterSet,
  today: string,
): MachineLinesResult {
  const ctx = begin(set);
  const lines = machines.map((line) => evaluateLine(ctx, line, today));
  return {
    lines,
    totalExposureVat: totalExposure(lines),
    overall:
      STATES_BY_WEIGHT.find((state) => lines.some((line) => line.watched && line.state === state)) ??
      'izleme_yok',
    ...ctx.reader.summary(),
  };
}
