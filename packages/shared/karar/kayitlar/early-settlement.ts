/*
 * Builds the single entry suggested when a loan is closed before its term. The bank's quote and
 * its fee are debited and the total to be paid is credited to the bank account. All three amounts
 * pass through the lira check, so a loan in another currency keeps the outline but has its
 * non-zero amounts marked as missing.
 */
import type { Decimal } from '../../money/decimal.ts';
import type { Figure } from '../../money/figure.ts';
import { alacak, borc, buildJournal } from '../../vergi/yevmiye/build.ts';
import { chosen } from '../../vergi/yevmiye/choices.ts';
import type { JournalEntryProposal } from '../../vergi/yevmiye/proposal.ts';
import { JOURNAL_BASIS } from '../../vergi/yevmiye/texts.ts';
import { paraFigure, paraTutari } from './currency-amounts.ts';

/**
 * `closingAmount` is a calculated figure with its own status, while `quote` and `fee` are plain
 * decimals in whole units of the currency.
 */
export const erkenKapamaYevmiyesi = (
  { closingAmount }: { closingAmount: Figure },
  { currency, quote, fee, asOf }: { currency: string; quote: Decimal; fee: Decimal; asOf: string },
): JournalEntryProposal[] =>
  buildJournal([
    {
      key: 'erken-kapama',
      title: 'Kredinin erken kapatılması',
      description:
        'Kredi bankanın kapama tutarıyla kapatıldı; erken kapama masrafı finansman gideri olarak kaydedildi.',
      date: asOf,
      basis: JOURNAL_BASIS.erkenKapama,
      choices: ['krediHesabi'],
      assumptions: [
        'Bankanın kapama tutarı kalan anaparayı ve kapama gününe kadar işleyen faizi içerir; faiz kısmını banka dekontuna göre 780 hesabına ayırın.',
        'Önceki dönemlerde 381 hesabına tahakkuk ettirilen faiz varsa bu kayıtta 381 hesabı kapatılır.',
      ],
      // The total is taken from the calculation instead of being added up here, so the entry
      // balances only if `closingAmount` is the quote plus the fee: 50,000 and 500 against 50,500.
      lines: (selections) => [
        borc(
          chosen(selections, 'krediHesabi'),
          paraTutari(currency, 'Kapama tutarı', quote),
          'Kalan anapara ve işlemiş faiz',
        ),
        borc('780', paraTutari(currency, 'Erken kapama masrafı', fee), 'Erken kapama masrafı'),
        alacak('102', paraFigure(currency, closingAmount, 'Bankaya ödenecek toplam')),
      ],
    },
  ]);
