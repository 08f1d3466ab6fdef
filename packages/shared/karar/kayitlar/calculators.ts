// The entries that a loan, a purchase by instalments and the sale of an asset suggest.

import { fromMinor } from '../../money/minor.ts';
import { eksikTutar, farkTutar, negated, pozitif, toplamTutar } from '../../vergi/yevmiye/amounts.ts';
import { alacak, borc, buildJournal, type JournalEntryDefinition } from '../../vergi/yevmiye/build.ts';
import { chosen } from '../../vergi/yevmiye/choices.ts';
import type { JournalEntryProposal } from '../../vergi/yevmiye/proposal.ts';
import { JOURNAL_BASIS } from '../../vergi/yevmiye/texts.ts';
import { ASSET_TYPE_LABELS } from '../araclar/holdings.ts';
import type { HesapInputs, HesapRequest } from '../hesap/inputs.ts';
import type { HesapOutput } from '../hesap/output.ts';
import { paraFigure, paraTutari } from './currency-amounts.ts';

/**
 * Undefined when the calculator gave no such figure; `paraFigure` accepts that.
 */
const figureOf = ({ figures }: HesapOutput, key: string) =>
  figures.find((entry) => entry.key === key)?.figure;
/**
 * A table that is absent reads as one without rows, so callers need no check of their own.
 */
const rowsOf = ({ tables }: HesapOutput, key: string) =>
  tables.find((table) => table.key === key)?.rows ?? [];
/**
 * Typed amounts arrive in minor units and are divided into whole ones here. A field left blank
 * counts as zero, not as missing, and a zero passes in any currency, so a foreign loan without
 * fees has a known fee of 0.
 */
const typedAmount = (currency: string, label: string, minor: number | null | undefined) =>
  paraTutari(currency, label, fromMinor(minor ?? 0));

/**
 * Two entries: the drawing of the loan, built from the typed amounts, and its first period, built
 * from the first row of the calculated plan. The borrowing account is left to the reader through
 * the choice `krediHesabi`.
 */
function krediMaddeleri(
  { currency, principalMinor, feesMinor, startDate }: HesapInputs['kredi'],
  out: HesapOutput,
): JournalEntryDefinition[] {
  const common = { basis: JOURNAL_BASIS.kredi, choices: ['krediHesabi'] } as const;
  const principal = typedAmount(currency, 'Kredi tutarı', principalMinor);
  const fees = typedAmount(currency, 'Peşin masraf', feesMinor);
  // With an empty plan the cells below are undefined, and the second entry loses its date.
  const first = rowsOf(out, 'plan')[0] ?? {};
  const cell = (key: string, label: string) => paraTutari(currency, label, first[key]);
  // Without a tax rate the plan is partial, and so is its first row.
  const taxes = out.missingParameters.length
    ? eksikTutar('BSMV ve KKDF', 'oran Parametreler defterinde yok')
    : toplamTutar('BSMV ve KKDF', cell('bsmv', 'BSMV'), cell('kkdf', 'KKDF'));
  // In a period without payment this cell is negative, because the unpaid interest and taxes
  // increase the debt.
  const repaid = cell('principal', 'Anapara');
  // A payment of 0 means a grace period. An absent cell gives NaN, which is not 0, so a missing
  // row is not taken for one.
  const inGrace = Number(first.payment) === 0;
  return [
    {
      ...common,
      key: 'kredi-kullanim',
      title: 'Kredinin kullanılması',
      date: startDate ?? out.asOf,
      description: 'Kredi banka hesabına geçti; peşin masraf finansman gideri olarak kaydedildi.',
      assumptions: [
        'Vadesi bir yılı aşan anapara 400, izleyen on iki ayda ödenecek kısmı 303 hesabında izlenir.',
      ],
      // The bank receives the principal less the fees, which keeps the sides equal: for 100,000
      // with 1,500 of fees, 98,500 and 1,500 are debited and 100,000 credited.
      lines: (selections) => [
        borc('102', farkTutar('Ele geçen tutar', principal, fees)),
        borc('780', fees, 'Peşin masraf'),
        alacak(chosen(selections, 'krediHesabi'), principal),
      ],
    },
    {
      ...common,
      key: 'kredi-taksit',
      title: inGrace ? 'İlk dönemin faiz tahakkuku' : 'İlk taksitin ödenmesi',
      date: typeof first.date === 'string' ? first.date : null,
      description: inGrace
        ? 'Ödemesiz dönemin faizi ve vergileri kredi borcuna eklendi.'
        : 'Taksit ödendi; faiz ve vergileri finansman gideri olarak kaydedildi.',
      assumptions: ['Sonraki dönemler ödeme planındaki tutarlarla aynı biçimde kaydedilir.'],
      // With interest 3,000, taxes 600 and principal 6,400, the debits equal a payment of 10,000.
      // In grace the payment is 0 and the principal −3,600; negated, it becomes a credit of 3,600
      // to the loan, which balances the interest and taxes.
      lines: (selections) => [
        borc('780', cell('interest', 'Faiz'), 'Faiz'),
        borc('780', taxes, 'BSMV ve KKDF'),
        inGrace
          ? alacak(chosen(selections, 'krediHesabi'), negated(repaid))
          : borc(chosen(selections, 'krediHesabi'), repaid, 'Anapara'),
        alacak('102', cell('payment', 'Taksit')),
      ],
    },
  ];
}

/**
 * Gives a buyer's and a seller's entry for the same deal. Both are always defined, and the choice
 * `taksitYonu` decides which of them has lines.
 */
function taksitMaddeleri(
  { currency, cashPriceMinor, downPaymentMinor }: HesapInputs['taksit'],
  out: HesapOutput,
): JournalEntryDefinition[] {
  const cash = typedAmount(currency, 'Peşin fiyat', cashPriceMinor);
  const down = typedAmount(currency, 'Peşinat', downPaymentMinor);
  const difference = paraFigure(currency, figureOf(out, 'vadeFarki'), 'Vade farkı');
  // The instalments are what remains of the total price after the down payment. With a cash price
  // of 10,000, a difference of 2,000 and 3,000 down, they are 12,000 − 3,000 = 9,000.
  const installments = farkTutar(
    'Taksitlerle ödenecek tutar',
    paraFigure(currency, figureOf(out, 'taksitliFiyat'), 'Taksitli toplam fiyat'),
    down,
  );
  const common = {
    date: out.asOf,
    basis: JOURNAL_BASIS.taksit,
    assumptions: [
      'Tutarlar KDV hariç kabul edildi; KDV’li işlemde 191 veya 391 satırlarını ekleyin. Vade farkı da KDV matrahına dahildir (KDVK md. 24).',
      'Vade farkı birden çok döneme yayılıyorsa gelecek dönemlere ait kısmı alıcıda 180 Gelecek Aylara Ait Giderler, satıcıda 380 Gelecek Aylara Ait Gelirler hesabında izlenir.',
    ],
  };
  return [
    {
      ...common,
      key: 'taksit-alis',
      title: 'Taksitli alış',
      choices: ['taksitYonu', 'alisHesabi'],
      description: 'Mal veya hizmet taksitle alındı; vade farkı finansman gideri olarak kaydedildi.',
      // The buyer debits 10,000 and 2,000 and credits 3,000 and 9,000. If the other direction is
      // chosen the entry has no lines.
      lines: (selections) =>
        chosen(selections, 'taksitYonu') === 'alis'
          ? [
              borc(chosen(selections, 'alisHesabi'), cash, 'Peşin fiyat'),
              borc('780', difference, 'Vade farkı'),
              alacak('102', down, 'Peşinat'),
              alacak('320', installments, 'Taksitler'),
            ]
          : [],
    },
    {
      ...common,
      key: 'taksit-satis',
      title: 'Taksitli satış',
      choices: ['taksitYonu'],
      description: 'Mal veya hizmet taksitle satıldı; vade farkı faiz geliri olarak kaydedildi.',
      // The mirror of the purchase: the same four amounts with debit and credit exchanged, and the
      // buyer's accounts replaced by the seller's.
      lines: (selections) =>
        chosen(selections, 'taksitYonu') === 'satis'
          ? [
              borc('102', down, 'Peşinat'),
              borc('120', installments, 'Taksitler'),
              alacak('600', cash, 'Peşin fiyat'),
              alacak('642', difference, 'Vade farkı'),
            ]
          : [],
    },
  ];
}

/**
 * `held` is the account the asset leaves at its purchase cost; `gain` and `loss` take the
 * difference to the sale. Each asset type of the calculator needs an entry, as the lookup below
 * has no fallback.
 */
const ASSET_ACCOUNTS = {
  mevduat: { held: '102', gain: '642', loss: '659', title: 'vade sonu tahsilatı' },
  doviz: { held: '102', gain: '646', loss: '656', title: 'döviz satışı' },
  altin: { held: '118', gain: '645', loss: '655', title: 'altın satışı' },
} as const;

/**
 * Builds one entry per asset from the typed asset and its calculated row. The two are paired by
 * position, so the table `varliklar` must keep the order of `assets`, and the figure keys `net_0`,
 * `net_1` must follow it too.
 */
function varlikMaddeleri(
  { currency, assets }: HesapInputs['varlik_getiri'],
  out: HesapOutput,
): JournalEntryDefinition[] {
  const rows = rowsOf(out, 'varliklar');
  return (assets ?? []).map(({ type, sell: sale }, index) => {
    const row = rows[index] ?? {};
    // The note of the asset's net figure goes along as the reason for an amount that could not be
    // calculated.
    const cell = (key: string, label: string) =>
      paraTutari(currency, label, row[key], figureOf(out, `net_${index}`)?.note);
    const { held, gain, loss, title } = ASSET_ACCOUNTS[type];
    const [buy, sell, costs, tax] = [
      cell('buy', 'Alış tutarı'),
      cell('sell', 'Satış tutarı'),
      cell('costs', 'Masraf'),
      cell('tax', 'Vergi ve stopaj'),
    ];
    // Sale less purchase, before costs and tax, because those two have lines of their own in the
    // entry.
    const result = farkTutar('Brüt kazanç', sell, buy);
    return {
      key: `varlik-${index}`,
      title: `${row.label}: ${title}`,
      date: sale?.date ?? null,
      basis: JOURNAL_BASIS.varlik,
      description: 'Varlık nakde döndü; alış tutarıyla arasındaki fark sonuç hesaplarına alındı.',
      assumptions: [
        'Varlığın alış tutarıyla kayıtlı olduğu, dönem sonu değerlemesi yapılmadığı ve verginin kaynakta kesilip mahsup edileceği kabul edildi.',
      ],
      // Bought at 100 and sold at 120 with costs 2 and tax 3: debits 115 + 2 + 3, credits 100 +
      // 20. Sold at 90, the debits are 85 + 2 + 3 and a loss of 10, against a credit of 100.
      // Without a known result neither side of the gain can be chosen, so only the bank line
      // remains. A result of zero is still a value and takes the full form.
      lines: () =>
        result.value
          ? [
              borc('102', toplamTutar('Net tahsilat', sell, negated(costs), negated(tax)), 'Net tahsilat'),
              borc('653', costs, 'Masraf'),
              borc('193', tax, 'Vergi ve stopaj'),
              alacak(held, buy, ASSET_TYPE_LABELS[type]),
              pozitif(result) ? alacak(gain, result) : borc(loss, negated(result)),
            ]
          : [borc('102', sell)],
    };
  });
}

/**
 * Suggests entries for three kinds of calculation; the others give an empty list.
 */
export function hesapYevmiyesi(request: HesapRequest, out: HesapOutput): JournalEntryProposal[] {
  // A failed calculation, including one that `runHesap` refused for its size, has no amounts worth
  // booking.
  if (out.errors.length) return [];
  if (request.kind === 'kredi') return buildJournal(krediMaddeleri(request.input, out));
  if (request.kind === 'taksit') return buildJournal(taksitMaddeleri(request.input, out));
  return request.kind === 'varlik_getiri' ? buildJournal(varlikMaddeleri(request.input, out)) : [];
}
