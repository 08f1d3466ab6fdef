/*
 * Gathers the items, tables, steps and warnings of one tax calculation and packs them into a
 * single result. A calculator reads its legal values through `p`, which remembers each code it
 * couldn't supply, and that memory feeds both the notes of missing items and the state of the
 * result. The item methods all run through `kalem`, which turns a value, or its absence, into a
 * figure with sources. Order counts: read the parameters first, then add the items that rest on
 * them, and call `bitir` last.
 */
import { type Decimal, toMoney, toRatio } from '../../money/decimal.ts';
import { type Figure, type FigureStatus, type FigureUnit, figure, missing } from '../../money/figure.ts';
import { type SourceRef, src } from '../../money/source-ref.ts';
import { formatDateTR } from '../../text/dates.ts';
import { VERGI_PARAMETRE_KODLARI } from '../parameter-codes.ts';
import type { VergiAraci } from '../tools.ts';
import { sifirAlti } from './arithmetic.ts';
import { ParametreOkuyucu, type VergiParametreSeti } from './reader.ts';
import type { VergiKalemi, VergiSonuc, VergiTablosu } from './result.ts';
import { tlMetni, yuzdeMetni } from './texts.ts';

export interface KalemSecenekleri {
  note?: string;
  status?: FigureStatus;
  vurgu?: boolean;
  aciklama?: string;
  /** Why the value is missing, where no legal value is to blame. */
  eksikNotu?: string;
}

/** A reading that failed has no source; it may stand in the list all the same. */
export type Kaynaklar = readonly (SourceRef | null | undefined)[];

type KalemArgs = [
  key: string,
  label: string,
  value: Decimal | null,
  sources?: Kaynaklar,
  options?: KalemSecenekleri,
];

/** What one tax calculation gathers on its way to a result. It raises nothing: what it can't tell is missing. */
export class VergiHesap {
  readonly arac: VergiAraci;
  readonly asOf: string;
  readonly p: ParametreOkuyucu;
  readonly adimlar: string[] = [];
  readonly uyarilar: string[] = [];
  readonly bilgiler: VergiSonuc['bilgiler'] = {};
  readonly kalemler: VergiKalemi[] = [];
  readonly tablolar: VergiTablosu[] = [];

  constructor(arac: VergiAraci, set: VergiParametreSeti, asOf: string) {
    this.arac = arac;
    this.asOf = asOf;
    // The tool's own code list goes along, so reading a code outside it throws instead of being
    // reported as missing from the ledger.
    this.p = new ParametreOkuyucu(set, asOf, VERGI_PARAMETRE_KODLARI[arac]);
  }

  adim(text: string): void {
    this.adimlar.push(text);
  }

  uyari(text: string): void {
    // A warning given twice with the same text is kept once, so calculators may repeat it in a
    // loop. Steps have no such check.
    if (!this.uyarilar.includes(text)) this.uyarilar.push(text);
  }

  /** Says what of some reliefs finds no earnings: part of it goes to the next year, another is lost with this one. */
  kullanilmayanIndirim(reliefs: Decimal, earnings: Decimal): void {
    const unused = reliefs.minus(sifirAlti(earnings));
    if (unused.greaterThan(0))
      this.uyari(
        `İstisna ve indirimlerin ${tlMetni(unused)} kadarı kazancı aşıyor ve bu yıl vergi düşürmüyor. Ar-Ge indirimi gibi sonraki yıla devredenler varsa beyannamede önce hizmet ihracatı indirimi gibi devretmeyenleri düşün.`,
      );
  }

  girdi(key: string, label: string, value: Decimal): SourceRef {
    return src('girdi', key, `${label}: ${tlMetni(value)}`, { amount: value });
  }

  girdiOran(key: string, label: string, value: Decimal): SourceRef {
    return this.girdiMetin(key, label, yuzdeMetni(value));
  }

  girdiMetin(key: string, label: string, text: string): SourceRef {
    return src('girdi', key, `${label}: ${text}`);
  }

  eksikNotu(label: string): string {
    // These are the codes missing in the whole calculation so far, not just those behind this
    // label. An item added before a failed reading won't name that code.
    const codes = this.#missingCodes();
    return codes.length
      ? `${label} hesaplanamadı: ${codes.join(', ')} parametresi ${formatDateTR(this.asOf)} tarihinde Parametreler defterinde yok veya okunamadı. Parametreler'e ekleyin.`
      : `${label} hesaplanamadı: gerekli bilgi eksik.`;
  }

  /** An item that is not one of the result's own list: a car's, for example. */
  kalem(
    key: string,
    label: string,
    value: Decimal | null,
    given: Kaynaklar,
    unit: FigureUnit,
    { note, status, vurgu, aciklama, eksikNotu }: KalemSecenekleri = {},
  ): VergiKalemi {
    // The set drops only repeats of the same object. Two equal references made separately both
    // stay here and are merged when the result is converted for the window.
    const sources = [...new Set(given)].filter((source) => source !== null && source !== undefined);
    // A zero amount is still a Decimal object and so passes as a value; only null leads to a
    // missing figure. The caller's own `eksikNotu` wins over the text about parameters.
    const made = value
      ? figure(value, sources, { unit, note, status })
      : missing(eksikNotu ?? this.eksikNotu(label), sources, this.#missingCodes(), unit);
    return { key, label, figure: made, ...(vurgu && { vurgu }), ...(aciklama && { aciklama }) };
  }

  ekle(...args: Parameters<VergiHesap['kalem']>): Figure {
    const kalem = this.kalem(...args);
    this.kalemEkle(kalem);
    return kalem.figure;
  }

  para(...[key, label, value, sources = [], options]: KalemArgs): Figure {
    // Null skips the conversion and reaches `kalem` as null, where it becomes a missing figure.
    return this.ekle(key, label, value && toMoney(value), sources, 'para', options);
  }

  oran(...[key, label, value, sources = [], options]: KalemArgs): Figure {
    return this.ekle(key, label, value && toRatio(value), sources, 'yuzde', options);
  }

  adet(...[key, label, value, sources = [], options]: KalemArgs): Figure {
    return this.ekle(key, label, value, sources, 'adet', options);
  }

  tablo(table: VergiTablosu): void {
    this.tablolar.push(table);
  }

  kalemEkle(kalem: VergiKalemi): void {
    this.kalemler.push(kalem);
  }

  bitir(ozet: string): VergiSonuc;
  bitir<Extras extends object>(ozet: string, extras: Extras): VergiSonuc & Extras;
  bitir(ozet: string, extras: object = {}): VergiSonuc {
    // The result holds these same arrays, not copies, so anything added after this call would
    // still show up in it, while the two parameter lists are settled now.
    const { arac, asOf, kalemler, tablolar, adimlar, uyarilar, bilgiler } = this;
    const parametreler = this.p.kullanilanlar();
    const eksikParametreler = this.p.eksikListesi();
    // One missing code is enough for `eksik`. `extras` is spread last, so a key it shares with the
    // result replaces the result's own.
    return {
      arac,
      asOf,
      durum: eksikParametreler.length ? 'eksik' : 'hesaplandi',
      ozet,
      kalemler,
      tablolar,
      adimlar,
      uyarilar,
      parametreler,
      eksikParametreler,
      dogrulanmali: parametreler.some(({ status }) => status !== 'ONAYLI'),
      bilgiler,
      ...extras,
    };
  }

  #missingCodes(): string[] {
    return this.p.eksikListesi().map(({ code }) => code);
  }
}
