import { formatMoneyMinor } from '../../text/display.ts';
import { staffCostName, type UnbookedStaffCost } from '../destek/staff-costs.ts';
import type { ArgeDeductionKind } from './records.ts';

interface Gap {
  /** Among what a partial sum lacks. */
  name: string;
  /** What is wrong and what to do about it. */
  note: string;
}

/** Money of a project that the base ought to know of, but that stands with none of its expenses. */
export interface BaseGap extends Gap {
  deductionKind: ArgeDeductionKind;
  /** The project runs in an R&D or design centre. */
  ofCenter: boolean;
}

export const staffCostGap = (cost: UnbookedStaffCost): Gap => ({
  name: staffCostName(cost),
  note: `${cost.projectCode}: ${formatMoneyMinor(cost.costMinor)} personel-zaman maliyeti indirim tabanında yok, çünkü taban giderlerden oluşur. Maliyeti projeye personel gideri olarak yazın.`,
});

export interface UnsharedGrant {
  projectId: string;
  projectCode: string;
  title: string;
}

export const grantGap = ({ projectCode, title }: UnsharedGrant): Gap => ({
  name: `${projectCode} projesinde giderlere paylaştırılmamış "${title}" hibesi`,
  note: `${projectCode}: "${title}" hibesi onaylı, ama hiçbir gidere tahsis edilmemiş; indirim tabanına etkisi belli değil. Hibeyi Tahsisler ve Çakışma Kontrolü ekranında giderlere paylaştırın.`,
});
