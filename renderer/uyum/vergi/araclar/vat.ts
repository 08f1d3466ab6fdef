/*
 * Describes the forms for VAT: the monthly return or a single transaction, professional fee
 * receipts, and refunds. Much of the work lies in showing only the fields that apply, by
 * calculation mode in the first form and by the properties of the refund kind in the last. Blank
 * forms fill the values of both alternatives, so a switch doesn't leave the user with an empty
 * date. The refund form also translates its input, because a month and a year are two fields on
 * screen but one value in the calculation.
 */
import { formatMonth } from '#shared/text/dates.ts';
import { formatMoneyMinor } from '#shared/text/display.ts';
import { minorToMoneyText } from '#shared/text/money-input.ts';
import {
  KDV_IADE_YOLU_ADLARI,
  KDV_ORAN_ADLARI,
  MAKBUZ_YONU_ADLARI,
  STOPAJ_TURU_ADLARI,
} from '#shared/vergi/kdv/inputs.ts';
import {
  KDV_IADE_TURLERI,
  KDV_IADE_TURU_TANIMLARI,
  yuklenileneBagli,
} from '#shared/vergi/kdv/refund-kinds.ts';
import { KDV_TEVKIFAT_TURLERI } from '#shared/vergi/kdv/withholding-kinds.ts';
import { choice, date, flag, is, list, money, month, required, section, text } from '../form/fields.ts';
import { amountOffers, type FormOf } from '../form/tool-form.ts';

/**
 * Shared by the two withholding choices, here and in `makbuz`, so that leaving either empty reads
 * the same.
 */
const NO_WITHHOLDING = { empty: 'Tevkifat yok', wide: true };

/**
 * Used at form level for a single transaction and again inside each sales row. The same key
 * doesn't clash, because a row keeps its own values.
 */
const oranTuru = choice('oranTuru', 'KDV oranı', KDV_ORAN_ADLARI);
/**
 * Lists the withholding kinds in full, with their section of the communiqué; the choice in
 * `makbuz` is limited to services.
 */
const tevkifat = choice(
  'tevkifatKodu',
  'KDV tevkifatı',
  KDV_TEVKIFAT_TURLERI.map(({ kod, ad, tebligBolumu }) => ({ value: kod, label: `${ad} (${tebligBolumu})` })),
  NO_WITHHOLDING,
);

/**
 * Except for `mod` itself, each top-level entry is bound to one of the two modes, and a new one
 * needs the same condition or it shows in both. For the carried-over VAT, empty and 0 mean
 * different things: empty falls back to the previous month's saved calculation, while 0 states
 * that nothing was carried over.
 */
export const kdv: FormOf<'kdv'> = {
  fields: [
    choice('mod', 'Hesap türü', { donem: 'Aylık beyan', islem: 'Tek işlem' }),
    month('donem', 'Dönem', { ...required, ...is('mod', 'donem') }),
    date('hesapTarihi', 'İşlem tarihi', { ...required, ...is('mod', 'islem') }),
    section(
      'İşlem',
      [money('tutarMinor', 'Tutar', required), oranTuru, flag('kdvDahil', 'Tutara KDV dahil'), tevkifat],
      is('mod', 'islem'),
    ),
    list(
      'satislar',
      'Satışlar',
      [
        money('matrahMinor', 'Matrah', required),
        oranTuru,
        text('aciklama', 'Açıklama'),
        tevkifat,
        flag('ihracKayitli', 'İhraç kayıtlı (KDV tahsil edilmez)'),
      ],
      { row: 'Satış', ...is('mod', 'donem') },
    ),
    section(
      'İndirimler',
      [
        money('indirilecekKdvMinor', 'Alışlardan indirilecek KDV'),
        money('sorumluSifatiylaTevkifMinor', 'Sorumlu sıfatıyla ödenen KDV'),
        money('oncekiDonemDevredenMinor', 'Önceki dönemden devreden', {
          hint: 'Boşsa önceki ayın kayıtlı hesabından alınır; devir yoksa 0 yazın.',
        }),
      ],
      is('mod', 'donem'),
    ),
  ],
  // Month and date are both set although a mode shows only one of them, so either mode opens with
  // its period filled in.
  blank: (_, today, donem) => ({ donem, hesapTarihi: today, satislar: [{}] }),
  sample: {
    mod: 'donem',
    donem: '2026-03',
    satislar: [
      { oranTuru: 'genel', matrahMinor: 1_840_000_00, aciklama: 'Mal satışları' },
      {
        oranTuru: 'genel',
        matrahMinor: 100_000_00,
        tevkifatKodu: 'TEMIZLIK_BAHCE',
        aciklama: 'Temizlik hizmeti',
      },
    ],
    indirilecekKdvMinor: 268_400_00,
    oncekiDonemDevredenMinor: 31_250_00,
  },
  // The carry-over belongs to a monthly return, so it isn't offered for a single transaction or
  // when no earlier calculation exists. The detail joins the amount and `kusur` with a dot, and
  // the filter leaves out a missing `kusur` together with its separator.
  offers: ({ oncekiKdv }, { mod }) =>
    oncekiKdv && mod === 'donem'
      ? [
          {
            label: `${formatMonth(oncekiKdv.periodLabel)} döneminden devreden (${oncekiKdv.title})`,
            detail: [formatMoneyMinor(oncekiKdv.devredenMinor), oncekiKdv.kusur].filter(Boolean).join(' · '),
            // The stored amount is a number in minor units; the field expects text.
            take: () => ({ oncekiDonemDevredenMinor: minorToMoneyText(oncekiKdv.devredenMinor) }),
          },
        ]
      : [],
};

/**
 * Withholding kinds are filtered and mapped in one step: a kind without `hizmet` yields an empty
 * array, which `flatMap` removes. The fee is entered without VAT, so rate, income tax withholding
 * and VAT withholding are chosen separately on each receipt.
 */
export const makbuz: FormOf<'makbuz'> = {
  fields: [
    date('hesapTarihi', 'Makbuz tarihi', required),
    list(
      'makbuzlar',
      'Makbuzlar',
      [
        choice('yon', 'Yön', MAKBUZ_YONU_ADLARI),
        money('tutarMinor', 'Brüt ücret (KDV hariç)', required),
        choice('stopajTuru', 'Stopaj', STOPAJ_TURU_ADLARI),
        choice('kdvOranTuru', 'KDV oranı', KDV_ORAN_ADLARI),
        text('aciklama', 'Açıklama'),
        choice(
          'tevkifatKodu',
          'KDV tevkifatı',
          KDV_TEVKIFAT_TURLERI.flatMap(({ kod, ad, hizmet }) => (hizmet ? { value: kod, label: ad } : [])),
          NO_WITHHOLDING,
        ),
      ],
      { row: 'Makbuz' },
    ),
  ],
  // The second argument is today's date, used as the receipt date.
  blank: (_, hesapTarihi) => ({ hesapTarihi, makbuzlar: [{}] }),
  sample: {
    hesapTarihi: '2026-03-16',
    makbuzlar: [
      {
        aciklama: 'Danışmanlık',
        yon: 'alinan',
        tutarMinor: 45_000_00,
        stopajTuru: 'serbestMeslek',
        kdvOranTuru: 'genel',
        tevkifatKodu: 'ETUT_PLAN_PROJE',
      },
    ],
  },
};

/**
 * Turns a question about a refund kind's properties into a condition on `tur`. The kinds that pass
 * are worked out once, when the form is built, and handed to `is` as a plain list. Fields thus
 * name a property such as `sinir` or `donem` and not single kinds, and a kind added to the table
 * gets its fields from its own definition.
 */
const refunds = (holds: (kind: (typeof KDV_IADE_TURU_TANIMLARI.value)['ihracat']) => boolean) =>
  is('tur', ...KDV_IADE_TURLERI.filter((tur) => holds(KDV_IADE_TURU_TANIMLARI.value[tur])));

/**
 * Two properties of the chosen kind steer the fields. `donem` separates monthly refunds from
 * yearly ones, which add the month of the claim, the lowest carried-over VAT and the
 * month-by-month list. `sinir` tells how the refund is limited: `tevkifEdilen` asks for the VAT
 * withheld by buyers, whereas `oranFarki` asks for what was already offset during the year. The
 * share at another rate is asked for both `islemOrani` and `oranFarki`, but its rate only for
 * `islemOrani`.
 */
export const kdvIade: FormOf<'kdvIade'> = {
  fields: [
    choice(
      'tur',
      'İade türü',
      KDV_IADE_TURLERI.map((value) => ({ value, label: KDV_IADE_TURU_TANIMLARI.value[value].ad })),
      { wide: true },
    ),
    month('donem', 'Dönem', { ...required, ...refunds(({ donem }) => donem === 'ay') }),
    text('yil', 'Yıl', { ...required, ...refunds(({ donem }) => donem === 'yil') }),
    money('islemBedeliMinor', 'İade hakkı doğuran işlemlerin bedeli', required),
    choice('islemOranTuru', 'İşlemin KDV oranı', KDV_ORAN_ADLARI, {
      empty: 'Seçin',
      ...refunds(({ sinir }) => sinir === 'islemOrani' || sinir === 'oranFarki'),
    }),
    money('digerOranBedeliMinor', 'Bunun öteki KDV oranına giren kısmı', {
      hint: 'Satışların hepsi aynı oranda değilse; iade hepsi için birlikte hesaplanır.',
      ...refunds(({ sinir }) => sinir === 'islemOrani' || sinir === 'oranFarki'),
    }),
    choice('digerOranTuru', 'O kısmın KDV oranı', KDV_ORAN_ADLARI, {
      empty: 'Seçin',
      ...refunds(({ sinir }) => sinir === 'islemOrani'),
    }),
    money('oncekiOranBedeliMinor', 'Bunun oran değişiminden önceki kısmı', {
      hint: 'Yalnız KDV oranı dönem içinde değiştiyse (ör. 10.07.2023).',
      ...refunds(({ sinir }) => sinir !== 'tevkifEdilen'),
    }),
    money(
      'tevkifEdilenKdvMinor',
      'Alıcıların tevkif ettiği KDV',
      refunds(({ sinir }) => sinir === 'tevkifEdilen'),
    ),
    money('kdvsizAlisMinor', 'KDV ödemeden alınanların bedeli', {
      hint: 'Bu işlemler için ihraç kayıtlı ya da izin belgesiyle alınanlar; yoksa 0 yazın.',
      ...refunds(({ sinir }) => sinir === 'genelOran' || sinir === 'islemOrani'),
    }),
    money('yilIcindeMahsupMinor', 'Yıl içinde mahsup edilen iade', {
      hint: 'Yoksa 0 yazın. Aylara göre hesapta kendi ayına da yazılır.',
      ...refunds(({ sinir }) => sinir === 'oranFarki'),
    }),
    month('talepAyi', 'İadenin istendiği ay', {
      hint: 'İzleyen yılın ocak–kasım beyannamelerinden biri.',
      ...refunds(({ donem }) => donem === 'yil'),
    }),
    money('enDusukDevredenMinor', 'O aya kadarki en düşük devreden KDV', {
      hint: 'Ocaktan başlayarak; son ayın devreden KDV’si, iade düşülmeden önce.',
      ...refunds(({ donem }) => donem === 'yil'),
    }),
    list(
      'aylar',
      'Aylara göre hesap (yalnız indirimli orana tabi işlemler)',
      [
        month('ay', 'Ay', required),
        money('yuklenilenKdvMinor', 'Yüklenilen KDV'),
        money('hesaplananKdvMinor', 'Hesaplanan KDV'),
        money('mahsupMinor', 'Mahsup edilen iade'),
        money('devredenMinor', 'Devreden KDV', {
          hint: 'İade düşülmeden önce. Boşsa ayın verilen beyannamesinden alınır.',
        }),
      ],
      { row: 'Ay', ...refunds(({ donem }) => donem === 'yil') },
    ),
    section(
      'Yüklenilen KDV (olmayan kalem için 0 yazın)',
      [
        money('dogrudanYuklenilenMinor', 'Doğrudan yüklenilen'),
        money('genelGiderKdvMinor', 'Genel giderlerin KDV’si'),
        money('toplamCiroMinor', 'Dönemin toplam cirosu', { hint: 'Genel giderler ciro payıyla dağıtılır.' }),
        money('atikKdvMinor', 'Sabit kıymetlerin (ATİK) KDV’si', { hint: 'İndirimle giderilemeyen kısmı.' }),
      ],
      refunds(yuklenileneBagli),
    ),
    section(
      'Sabit kıymetler kullanılmaya başlandığından bu yana',
      [
        money('atikIadeCirosuMinor', 'İade hakkı doğuran ciro', { hint: 'Bu dönem dahil.' }),
        money('atikToplamCiroMinor', 'Toplam ciro', { hint: 'Bu dönem dahil.' }),
        money('atikOncekiPayMinor', 'Önceki dönemlerde iadeye verilen pay', { hint: 'Yoksa 0 yazın.' }),
      ],
      refunds(yuklenileneBagli),
    ),
    section('Beyanname ve iade yolu', [
      money('hesaplananKdvMinor', 'Hesaplanan KDV', {
        ...required,
        hint: 'Yıllık iadede aralık beyannamesinden.',
      }),
      money('indirilecekKdvMinor', 'Toplam indirilecek KDV', {
        ...required,
        hint: 'Devreden dahil; yıllık iadede aralık beyannamesinden.',
      }),
      choice('yol', 'İade yolu', KDV_IADE_YOLU_ADLARI),
      flag('sertifika', 'İade sertifikası var'),
    ]),
  ],
  // Sets the month and the year together, since the kind chosen later decides which of the two is
  // shown.
  blank: (yil, _, donem) => ({ donem, yil }),
  // The calculation knows a single `donem`, which holds a month or a year. The order matters: a
  // `donem` key already in the input overrides the year, so for a yearly refund that key has to be
  // absent.
  toInput: ({ yil, ...input }) => ({ donem: yil, ...input }),
  // The reverse of `toInput`, telling the two apart by the hyphen: `2026-03` goes back to the
  // `donem` field, `2025` to `yil`. `String` lets a year stored as a number pass the same test.
  fromInput: ({ donem, ...input }) => ({ ...input, [String(donem).includes('-') ? 'donem' : 'yil']: donem }),
  sample: {
    tur: 'ihracat',
    donem: '2026-03',
    islemBedeliMinor: 4_200_000_00,
    dogrudanYuklenilenMinor: 486_000_00,
    genelGiderKdvMinor: 92_000_00,
    atikKdvMinor: 150_000_00,
    atikIadeCirosuMinor: 9_600_000_00,
    atikToplamCiroMinor: 16_000_000_00,
    atikOncekiPayMinor: 54_000_00,
    toplamCiroMinor: 7_000_000_00,
    kdvsizAlisMinor: 0,
    hesaplananKdvMinor: 560_000_00,
    indirilecekKdvMinor: 1_265_000_00,
  },
  offers: amountOffers,
};
