import type { MutabakatSonucu } from '#shared/contracts/beyanname/mutabakat-sonucu.ts';
import { combineSum } from '#shared/money/combine.ts';
import { defined } from '#shared/money/defined.ts';
import type { Figure } from '#shared/money/figure.ts';
import { type SourceRef, src } from '#shared/money/source-ref.ts';
import { formatInteger } from '#shared/text/display.ts';
import { type FigureDto, fromFigureDto } from '#shared/wire/figure-dto.ts';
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

export interface EfaturaListesi {
  yon: keyof typeof EFATURA_MUAVIN_ONEKI;
  sonuc: Pick<MutabakatSonucu, 'dosya' | 'hesapOneki' | 'baslangic' | 'bitis' | 'ozet'>;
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
  const ofSide = all.filter((other) => other.yon === yon).map((other) => other.sonuc);
  const hasSameDays = ({ baslangic, bitis }: EfaturaListesi['sonuc']) =>
    baslangic === sonuc.baslangic && bitis === sonuc.bitis;
  return {
    lists: ofSide.filter(hasSameDays),
    someDays: ofSide.find(
      (other) => !hasSameDays(other) && other.baslangic <= sonuc.bitis && other.bitis >= sonuc.baslangic,
    ),
  };
}

/** Unknown as soon as one list lacks it: a part of the sales would pass for a difference. */
function sumOfLists(amounts: readonly FigureDto[]) {
  const figures = amounts.map(fromFigureDto);
  return figures.find(({ value }) => value === null) ?? combineSum(figures, 'para');
}

function itemsOf(liste: EfaturaListesi, _place: number, all: readonly EfaturaListesi[]) {
  const { yon, muavinToplamlari, muavinHesaplari, muavinKaynak } = liste;
  const ofLedger = (anaKodlar: readonly [string, ...string[]], amount: () => Figure) =>
    anaKodlar.some((anaKod) => muavinHesaplari.includes(anaKod))
      ? amount()
      : hesapYok(anaKodlar[0], muavinKaynak);
  const { dosya, hesapOneki, ozet } = liste.sonuc;
  const { lists, someDays } = besideOf(liste, all);
  const names = lists.map((list) => list.dosya.fileName).join(' + ');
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
    ...EFATURA_TOPLAM_ESLEMELERI.value
      // They stand with the first of the lists.
      .filter((esleme) => esleme.yon === yon && lists[0] === liste.sonuc)
      .map(({ alan, anaKodlar, muavinYonu, etiket }) => ({
        anahtar: `${grup}:${alan}:${anaKodlar[0]}`,
        etiket: `${names} · ${etiket}`,
        grup,
        sol: sumOfLists(
          lists.map((list) => (alan === 'matrah' ? list.ozet.faturaMatrah : list.ozet.faturaKdv)),
        ),
        sag: ofLedger(anaKodlar, () =>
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
        ),
        not: someDays
          ? `Bu ayların bir bölümünü ${someDays.dosya.fileName} de kapsıyor; hesapta onun faturaları da vardır.`
          : undefined,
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
