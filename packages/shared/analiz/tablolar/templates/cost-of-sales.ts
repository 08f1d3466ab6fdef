/*
 * Lays out the cost of sales statement in two parts that end in one total. Production costs A to E
 * have no bridge, while the rows for accounts 620 to 623 and the total draw on the same income
 * item, "GT.SMM".
 */
import { template } from './basis.ts';
import { type StatementTemplateRow, templateRow } from './row.ts';

/**
 * Account 620 gets "S.1" but is printed as "1".
 */
const costAccount = (no: number, account: string, label: string): StatementTemplateRow =>
  templateRow(`S.${no}`, label, {
    code: String(no),
    bridge: { type: 'gelir-hesap', itemCode: 'GT.SMM', account },
  });

export const MSUGT_COST_OF_SALES_TEMPLATE = template(
  [
    templateRow('A', 'Direkt İlk Madde ve Malzeme Giderleri'),
    templateRow('B', 'Direkt İşçilik Giderleri'),
    templateRow('C', 'Genel Üretim Giderleri'),
    templateRow('D', 'Yarı Mamul Stoklarında Değişim'),
    templateRow('E', 'Mamul Stoklarında Değişim'),
    costAccount(1, '620', 'Satılan Mamuller Maliyeti (-)'),
    costAccount(2, '621', 'Satılan Ticari Mallar Maliyeti (-)'),
    costAccount(3, '622', 'Satılan Hizmet Maliyeti (-)'),
    costAccount(4, '623', 'Diğer Satışların Maliyeti (-)'),
    templateRow('S', 'Satışların Maliyeti (-)', {
      code: '',
      kind: 'toplam',
      bridge: { type: 'gelir', itemCode: 'GT.SMM' },
    }),
  ],
  'costOfSales',
);
