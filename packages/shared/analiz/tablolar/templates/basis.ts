/*
 * Ties the statement templates to their legal source. Each template file passes its rows and the
 * key of its statement, and gets them back joined with the matching citation and the common start
 * date. Because the key is typed from TEKDUZEN_BASIS, a template that names an unknown statement
 * doesn't compile.
 */
import { type Defined, defined } from '../../../money/defined.ts';

/** The first communiqué on the accounting system holds from this day. */
export const TEKDUZEN_VALID_FROM = '1994-01-01';

/**
 * The ranges quoted here, such as inflows 1–8 and outflows 1–11, describe the rows of the
 * templates. Nothing checks one against the other, so a row added to a template needs its citation
 * changed as well. The "accounts" entry covers the chart of accounts and not a statement.
 */
export const TEKDUZEN_BASIS = {
  balance:
    '1 Sıra No.lu MSUGT, Temel Mali Tablolar: Ayrıntılı Bilanço (I dönen varlıklar, II duran varlıklar, III kısa vadeli yabancı kaynaklar, IV uzun vadeli yabancı kaynaklar, V özkaynaklar).',
  income:
    '1 Sıra No.lu MSUGT, Temel Mali Tablolar: Ayrıntılı Gelir Tablosu (A brüt satışlar – K dönem kârı vergi ve diğer yasal yükümlülük karşılıkları).',
  cashflow:
    '1 Sıra No.lu MSUGT, Ek Mali Tablolar: Nakit Akım Tablosu (A dönem başı nakit, B dönem içi nakit girişleri 1–8, C dönem içi nakit çıkışları 1–11, D dönem sonu nakit, E nakit artış veya azalışı).',
  fundFlow:
    '1 Sıra No.lu MSUGT, Ek Mali Tablolar: Fon Akım Tablosu (fon kaynakları 1–8, fon kullanımları 1–9).',
  profitDistribution:
    '1 Sıra No.lu MSUGT, Ek Mali Tablolar: Kâr Dağıtım Tablosu (A dönem kârının dağıtımı 1–14, B yedeklerden dağıtım, C hisse başına kâr, D hisse başına temettü); "Net Dönem Kârı" ara satırı kurumlar vergisi beyannamesi ekindeki kâr dağıtım tablosundan.',
  costOfSales:
    '1 Sıra No.lu MSUGT, Ek Mali Tablolar: Satışların Maliyeti Tablosu (A–E üretim maliyeti kalemleri) ve Ayrıntılı Gelir Tablosu "Satışların Maliyeti" alt satırları (620–623).',
  accounts:
    'Tekdüzen Hesap Planı: 1 Sıra No.lu MSUGT eki; 2 Sıra No.lu MSUGT (127, 17x, 179, 190, 195, 295, 35x, 393, 645–647, 655–656 ve 336, 397, 436, 657 kod düzeltmeleri); 11 Sıra No.lu MSUGT (124, 224, 301, 302, 401, 402); 12 Sıra No.lu MSUGT (178, 358, 502, 503, 648, 658, 697, 698).',
} as const;

/** A template of the communiqué; builders walk its rows in order. */
export const template = <Row>(
  rows: readonly Row[],
  basis: keyof typeof TEKDUZEN_BASIS,
): Defined<readonly Row[]> => defined<readonly Row[]>(rows, TEKDUZEN_BASIS[basis], TEKDUZEN_VALID_FROM);
