import { maddeOf, type OzetGirdisi, type OzetMaddesi, onemeGore } from './ozet-girdisi.ts';

const SERIT_MADDE_SAYISI = 1;
/** The strip cuts its lines itself and unfolds them in place, so only a paragraph is parted from its end. */
const KISA_SINIR = 320;
const IKI_SATIR = 130;
const SHORTEST_CLAUSE = 40;
const QUOTED_CHARS = 60;
/** A step that begins like a point to watch only repeats its subject. */
const SUBJECT_CHARS = 20;

const PARANTEZ_DESENI = /\([^()]*\)/g;
/** A code of the program ("CARI_ORAN", "VR-12") or a reference to a law. */
const KOD_DESENI =
  /[A-Z\d]+_[A-Z\d_]+|\b[A-Z]{1,4}-\d+|\bmd\.|\b(?:VUK|TTK|KVK|GVK|KDVK|TMS|TFRS|MSUGT)\b|Tebli[ğg]/;
/** No sentence ends in "3. hafta", "md. 32" or "A.Ş. İzmir". */
const CUMLE_BOLME =
  /(?<=[.!?])(?<!(?:^|[\s(])(?:md|bkz|vb|vs|No|Ltd|Şti|Tic|San)\.|\.\p{Lu}\.) (?=\p{Lu}|(?<!\d\. )\d)/u;

export function teknikKismiAyir(metin: string): { sade: string; teknik: string[] } {
  const teknik: string[] = [];
  const sade = metin
    .replace(PARANTEZ_DESENI, (part) => {
      if (!KOD_DESENI.test(part)) return part;
      teknik.push(part.slice(1, -1).trim());
      return '';
    })
    .replace(/\s+(?=[.,;:])/g, '')
    .replace(/\s{2,}/g, ' ')
    .trim();
  return { sade, teknik };
}

/** Whole sentences for a folded strip, at most two lines in a narrow window: the first, and what else has room. */
export function ilkCumleler(metin: string): string {
  const [ilk = '', ...digerleri] = metin.split(CUMLE_BOLME);
  let bas = ilk;
  for (const cumle of digerleri) {
    if (bas.length + cumle.length >= IKI_SATIR) break;
    bas = `${bas} ${cumle}`;
  }
  return bas;
}

export function kisalt(metin: string): { kisa: string; kalan: string | null } {
  const cumleler = metin.split(CUMLE_BOLME);
  const ikiCumle = cumleler.slice(0, 2).join(' ');
  const bas = ikiCumle.length > KISA_SINIR ? (cumleler[0] ?? '') : ikiCumle;
  const semicolon = bas.indexOf(';');
  const atClause = bas.length > KISA_SINIR && semicolon > SHORTEST_CLAUSE;
  const kalan = metin.slice(atClause ? semicolon + 1 : bas.length).trim();
  return {
    kisa: atClause ? `${bas.slice(0, semicolon)}.` : bas,
    kalan: kalan === '' || kalan === '.' ? null : kalan,
  };
}

/** "Kur %20 yükselir: " */
const subjectOf = (metin: string): string => /^[^:.;]+: /.exec(metin)?.[0] ?? '';

/** Of the points only the first is always in sight. A bare value tells nothing without its subject. */
function withoutSubject(metin: string, inSight: string | undefined): string {
  const colon = metin.indexOf(': ');
  const repeats = colon > 0 && inSight?.startsWith(metin.slice(0, SUBJECT_CHARS));
  const rest = repeats ? metin.slice(colon + 2) : metin;
  return /^\p{L}/u.test(rest) ? rest.charAt(0).toLocaleUpperCase('tr') + rest.slice(1) : metin;
}

/** Keeps the most urgent points in the strip, in short; everything else goes to its details. */
export function denetimOzetiniSadelestir(girdi: OzetGirdisi): OzetGirdisi {
  const ayrinti = [...(girdi.ayrinti ?? [])];
  function simplified<M extends OzetMaddesi>(madde: M): M {
    const { sade, teknik } = teknikKismiAyir(madde.metin);
    const { kisa, kalan } = kisalt(sade);
    if (teknik.length) ayrinti.push(`Teknik dayanak (${kisa.slice(0, QUOTED_CHARS)}…): ${teknik.join('; ')}`);
    // Of several points nobody could tell whose end it is, nor that it is only supposed.
    if (kalan) ayrinti.push('onem' in madde ? subjectOf(sade) + kalan : kalan);
    return { ...madde, metin: kisa };
  }

  const points = onemeGore(girdi.dikkat ?? []);
  const urgent = points.filter(({ onem }) => onem === 'kritik' || onem === 'yuksek').length;
  const kept = Math.max(SERIT_MADDE_SAYISI, urgent);
  const steps = (girdi.bekliyor ?? []).map(maddeOf);
  const ayrintiDikkat = points
    .slice(kept)
    .map((point) => ({ ...point, metin: teknikKismiAyir(point.metin).sade }));
  const ayrintiBekliyor = steps.slice(SERIT_MADDE_SAYISI);
  return {
    ...girdi,
    dikkat: points.slice(0, kept).map(simplified),
    bekliyor: steps
      .slice(0, SERIT_MADDE_SAYISI)
      .map((step) => simplified({ ...step, metin: withoutSubject(step.metin, points[0]?.metin) })),
    neOluyor: girdi.neOluyor.map(maddeOf).map(simplified),
    ayrinti,
    ...(ayrintiDikkat.length > 0 && { ayrintiDikkat }),
    ...(ayrintiBekliyor.length > 0 && { ayrintiBekliyor }),
    kompakt: true,
  };
}
