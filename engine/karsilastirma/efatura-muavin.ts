import type { MutabakatSonucu } from '#shared/contracts/beyanname/mutabakat-sonucu.ts';
import { combineSum } from '#shared/money/combine.ts';
import { defined } from '#shared/money/defined.ts';
import { type Figure, missing } from '#shared/money/figure.ts';
import { fromMinor } from '#shared/money/minor.ts';
import { type SourceRef, src } from '#shared/money/source-ref.ts';
import { formatInteger } from '#shared/text/display.ts';
import { fromFigureDto } from '#shared/wire/figure-dto.ts';
import { toleransTl } from './compare.ts';
import { defterYok, type Hareket, hesapYok, para, type TurSonucu, turuKarsilastir, tutarOf } from './kind.ts';

export const EFATURA_MUAVIN_ONEKI = { satis: '120', alis: '320' } as const;

export const EFATURA_TOPLAM_ESLEMELERI = defined(
  [
    // A list holds the invoices of exports as well.
    {
      yon: 'satis',
      alan: 'matrah',
      anaKodlar: ['600', '601'],
      muavinYonu: 'alacak',
      etiket: 'matrah ↔ 600 ve 601 alacak',
    },
    { yon: 'satis', alan: 'kdv', anaKodlar: ['391'], muavinYonu: 'alacak', etiket: 'KDV ↔ 391 alacak' },
    { yon: 'alis', alan: 'kdv', anaKodlar: ['191'], muavinYonu: 'borc', etiket: 'KDV ↔ 191 borç' },
  ] as const,
  'Tekdüzen Hesap Planı',
  '1994-01-01',
);

type Esleme = (typeof EFATURA_TOPLAM_ESLEMELERI.value)[number];

/** VAT that an exporter isn't charged: some sellers book it with the other VAT, some on 392, some not at all. */
interface Deferred {
  deferredMinor: number;
}

export interface EfaturaListesi extends Deferred {
  yon: keyof typeof EFATURA_MUAVIN_ONEKI;
  sonuc: Pick<MutabakatSonucu, 'dosya' | 'hesapOneki' | 'baslangic' | 'bitis' | 'ozet'>;
  /** Of its invoices that were booked after these days, and of older ones that were booked in them. */
  elsewhere: Record<'later' | 'earlier', Record<'baseMinor' | 'vatMinor', number | null> & Deferred>;
  /** What the side's documents that aren't booked as invoiced leave between lists and accounts: list less ledger. */
  leftOver: Record<'baseMinor' | 'vatMinor', number>;
  /** VAT of goods that went back, where it was taken off 191: a list of sales holds their invoice. */
  returnedMinor: number;
  /** Over the months that the list covers. */
  muavinToplamlari: readonly (Hareket & { anaKod: string })[];
  /** Those of the compared main accounts that the ledger holds at all. */
  muavinHesaplari: readonly string[];
  muavinKaynak: SourceRef;
}

export interface EfaturaMuavinGirdisi {
  dosyalar: readonly EfaturaListesi[];
  muavinEtiketi: string | null;
  bosNeden?: string;
  notlar?: readonly string[];
}

const NOT_FULLY = ['kismiSayisi', 'yalnizFaturaSayisi', 'yalnizMuavinSayisi'] as const;
const notFullyMatched = ({ sonuc, muavinHesaplari }: EfaturaListesi) =>
  muavinHesaplari.includes(sonuc.hesapOneki)
    ? NOT_FULLY.reduce((sum, key) => sum + Number(sonuc.ozet[key].value), 0)
    : 0;

/** The accounts hold the invoices of e-Fatura and e-Arşiv alike, so all lists of the same days count together. */
function besideOf({ yon, sonuc }: EfaturaListesi, all: readonly EfaturaListesi[]) {
  const ofSide = all.filter((other) => other.yon === yon);
  const hasSameDays = ({ sonuc: { baslangic, bitis } }: EfaturaListesi) =>
    baslangic === sonuc.baslangic && bitis === sonuc.bitis;
  return {
    lists: ofSide.filter(hasSameDays),
    someDays: ofSide.find(
      (other) =>
        !hasSameDays(other) && other.sonuc.baslangic <= sonuc.bitis && other.sonuc.bitis >= sonuc.baslangic,
    ),
  };
}

const TOTALS = {
  matrah: { ofList: 'faturaMatrah', elsewhere: 'baseMinor' },
  kdv: { ofList: 'faturaKdv', elsewhere: 'vatMinor' },
} as const;

/**
 * What the lists have in the accounts of these days, where an invoice counts in the month in which it was booked.
 * Unknown as soon as one list lacks it: a part of the sales would pass for a difference.
 */
function sumOfLists(lists: readonly EfaturaListesi[], alan: keyof typeof TOTALS): Figure {
  const key = TOTALS[alan];
  const figures = lists.map(({ sonuc }) => fromFigureDto(sonuc.ozet[key.ofList]));
  const unknown = figures.find(({ value }) => value === null);
  if (unknown) return unknown;
  // Each list names all of the side's earlier invoices, and its own later ones.
  const earlier = lists[0]?.elsewhere.earlier[key.elsewhere] ?? null;
  if (earlier === null)
    return missing(
      'Bu günlerde kaydedilen eski tarihli faturaların bazılarında bu tutar yok.',
      [],
      [],
      'para',
    );
  const later = lists.reduce((sum, { elsewhere }) => sum + (elsewhere.later[key.elsewhere] ?? 0), 0);
  const total = combineSum(figures, 'para');
  return total.value ? { ...total, value: total.value.plus(fromMinor(earlier - later)) } : total;
}

const deferredIn = (lists: readonly EfaturaListesi[]): number =>
  lists.reduce(
    (sum, { deferredMinor, elsewhere }) => sum + deferredMinor - elsewhere.later.deferredMinor,
    lists[0]?.elsewhere.earlier.deferredMinor ?? 0,
  );

const MORE_BOOKED =
  'Hesapta listede olmayan belgeler de var (fiş, gümrük makbuzu, perakende satış), muavinden ayrılamadı.';
const LESS_DEDUCTED =
  'Listelerdeki faturalar defterde; eksik KDV indirilemediği için gidere ya da maliyete yazılmış olabilir (binek otomobil giderleri gibi), muavinden ayrılamadı.';
const RETURNED_ON_191 = 'Geri gönderilen malların KDV’si 391 yerine 191 hesabından düşülmüş; fark bundandır.';
const BASE_ELSEWHERE =
  'Listelerdeki faturalar KDV’siyle defterde; matrah farkı 600 dışındaki hesaplara yazılan satışlardan gelir, muavinden ayrılamadı.';

function itemsOf(liste: EfaturaListesi, _place: number, all: readonly EfaturaListesi[]) {
  const { yon, muavinToplamlari, muavinHesaplari, muavinKaynak } = liste;
  const ofLedger = (anaKodlar: readonly [string, ...string[]], amount: () => Figure) =>
    anaKodlar.some((anaKod) => muavinHesaplari.includes(anaKod))
      ? amount()
      : hesapYok(anaKodlar[0], muavinKaynak);
  const { dosya, hesapOneki, ozet } = liste.sonuc;
  const { lists, someDays } = besideOf(liste, all);
  const names = lists.map(({ sonuc }) => sonuc.dosya.fileName).join(' + ');
  const bookedAs = ({ anaKodlar, muavinYonu }: Esleme) =>
    ofLedger(anaKodlar, () =>
      combineSum(
        anaKodlar.map((anaKod) =>
          para(
            tutarOf(
              muavinToplamlari.find((row) => row.anaKod === anaKod),
              muavinYonu,
            ),
            src('kayit', `${anaKod}:${dosya.id}`, `${muavinKaynak.label} · ${anaKod}`, {
              table: 'ledger_entries',
            }),
          ),
        ),
        'para',
      ),
    );
  const ofSide = EFATURA_TOPLAM_ESLEMELERI.value.filter((esleme) => esleme.yon === yon);
  const left = lists[0]?.leftOver;
  /** What the lists have in the account. VAT that nobody was charged is in it where the account holds as much more. */
  const listedIn = (esleme: Esleme): Figure => {
    const listed = sumOfLists(lists, esleme.alan);
    const deferred = fromMinor(esleme.alan === 'kdv' ? deferredIn(lists) : 0);
    if (!listed.value || deferred.lte(0)) return listed;
    const value = listed.value.plus(deferred);
    const surplus = bookedAs(esleme)
      .value?.minus(value)
      .plus(fromMinor(left?.vatMinor ?? 0));
    return surplus?.gte(toleransTl().negated()) ? { ...listed, value } : listed;
  };
  // Who pays at once has no account of his suppliers: the documents are found by their VAT, if the ledger has their numbers.
  const isPaidAtOnce =
    !muavinHesaplari.includes(hesapOneki) &&
    lists.some(({ sonuc }) => Number(sonuc.ozet.tamSayisi.value) + Number(sonuc.ozet.kismiSayisi.value) > 0);
  /**
   * What the account has beyond the lists, apart from what the differing documents leave by themselves; none where the
   * documents weren't compared or an amount is unknown.
   */
  const restOf = (esleme: Esleme) => {
    const listed = listedIn(esleme).value;
    const own = left && fromMinor(left[TOTALS[esleme.alan].elsewhere]);
    const more = listed && bookedAs(esleme).value?.minus(listed);
    if (!own || !more || (isPaidAtOnce && more.abs().lte(toleransTl()))) return undefined;
    return isPaidAtOnce || muavinHesaplari.includes(hesapOneki) ? more.plus(own) : undefined;
  };
  const isVatBooked = ofSide.some(
    (esleme) => esleme.alan === 'kdv' && restOf(esleme)?.gte(toleransTl().negated()),
  );
  const reasonOf = (esleme: Esleme): string | undefined => {
    const rest = restOf(esleme);
    if (!rest || rest.abs().lte(toleransTl())) return undefined;
    if (rest.gt(0)) return MORE_BOOKED;
    if (yon === 'alis') return LESS_DEDUCTED;
    const isReturned = rest.plus(fromMinor(liste.returnedMinor)).abs().lte(toleransTl());
    if (esleme.alan === 'kdv' && isReturned) return RETURNED_ON_191;
    return esleme.alan === 'matrah' && isVatBooked ? BASE_ELSEWHERE : undefined;
  };
  /** What is explained leaves the account's amount: a document that differs is reported with its own amount alone. */
  const comparedWith = (esleme: Esleme) => {
    const [sag, rest, reason] = [bookedAs(esleme), restOf(esleme), reasonOf(esleme)];
    const own = fromMinor(left?.[TOTALS[esleme.alan].elsewhere] ?? 0);
    if (!reason || !rest || !sag.value) return { sag };
    return own.abs().lte(toleransTl())
      ? { sag, aciklanan: reason }
      : { sag: { ...sag, value: sag.value.minus(rest) }, not: reason };
  };
  const grup = `${dosya.id}:${hesapOneki}`;
  return [
    {
      anahtar: `${grup}:toplam`,
      etiket: `${dosya.fileName} · fatura toplamı ↔ ${hesapOneki} muavin faturaları`,
      grup,
      sol: fromFigureDto(ozet.faturaToplam),
      sag: ofLedger([hesapOneki], () => fromFigureDto(ozet.muavinToplam)),
      not:
        notFullyMatched(liste) + Number(ozet.tamSayisi.value)
          ? 'Belge bazlı eşleştirme sonucu Mutabakat ekranındadır.'
          : 'Eşleşecek satır yok.',
    },
    ...ofSide
      // They stand with the first of the lists.
      .filter(() => lists[0] === liste)
      .map((esleme) => ({
        anahtar: `${grup}:${esleme.alan}:${esleme.anaKodlar[0]}`,
        etiket: `${names} · ${esleme.etiket}`,
        grup,
        sol: listedIn(esleme),
        not: someDays
          ? `Bu ayların bir bölümünü ${someDays.sonuc.dosya.fileName} de kapsıyor; hesapta onun faturaları da vardır.`
          : undefined,
        ...comparedWith(esleme),
      })),
  ];
}

export function efaturaMuavinKarsilastir({
  dosyalar,
  muavinEtiketi,
  bosNeden,
  notlar = [],
}: EfaturaMuavinGirdisi): TurSonucu {
  if (!dosyalar.length)
    return defterYok(
      'efatura_muavin',
      bosNeden ??
        'Şirkete kayıtlı e-Fatura listesi yok; Risk ve Uyum > Mutabakat ekranından GİB listesini yükleyin.',
      muavinEtiketi,
    );
  const open = dosyalar.reduce((sum, liste) => sum + notFullyMatched(liste), 0);
  const unmatched = `${formatInteger(open)} belge tam eşleşmedi (kısmi veya yalnız bir tarafta); belge bazlı döküm Risk ve Uyum > Mutabakat ekranındadır.`;
  return turuKarsilastir('efatura_muavin', {
    kalemler: dosyalar.flatMap(itemsOf),
    kaynakEtiketi: muavinEtiketi,
    notlar: open ? [...notlar, unmatched] : notlar,
  });
}
