/*
 * Lists, as messages for the user, what a project file still lacks at its stage. Contract details
 * are checked only for contracted stages, while the link to a programme or call and the
 * outstanding reports and claims are checked at every stage.
 */
import { TKD_CONTRACTED_STAGES, TKD_STAGE_LABELS, type TkdStage } from '../../tubitak/codes.ts';

export interface LifecycleFacts {
  stage: TkdStage;
  hasProgram: boolean;
  hasCall: boolean;
  contractNo: string | null;
  contractDate: string | null;
  /** The rate as it stood at the contract. */
  frozenRateText: string | null;
  decisionRateText: string | null;
  periodCount: number;
  /** Periods whose report is not prepared or not sent. */
  pendingReports: number;
  /** Claims that are neither paid nor closed. */
  openClaimCount: number;
}

function contractGaps(facts: LifecycleFacts): string[] {
  const { stage, contractNo, contractDate, frozenRateText, decisionRateText, periodCount } = facts;
  // Before a contract, a missing number, rate or period is normal and not a gap.
  if (!TKD_CONTRACTED_STAGES.includes(stage)) return [];
  // Number and date are both needed, whereas either of the two rates will do. Missing periods are
  // tolerated while the stage is still "sozlesme".
  return [
    ...(contractNo && contractDate
      ? []
      : [`${TKD_STAGE_LABELS[stage]} aşamasındaki dosyada sözleşme numarası ya da tarihi girilmemiş.`]),
    ...(frozenRateText || decisionRateText
      ? []
      : [
          'Sözleşmeli dosyada destek oranı dondurulmamış ve karar yazısı oranı girilmemiş; hak edilen tutar hesaplanamaz.',
        ]),
    ...(periodCount || stage === 'sozlesme'
      ? []
      : ['Rapor dönemi tanımlanmamış; destek talebi dönemle ilişkilendirilemez.']),
  ];
}

/** What a TÜBİTAK file lacks at its stage. */
export function lifecycleGaps(facts: LifecycleFacts): string[] {
  const { hasProgram, hasCall, pendingReports, openClaimCount } = facts;
  // These come first so that unshift can put the missing programme or call ahead of them. A
  // missing call is mentioned only when there is a programme.
  const gaps = contractGaps(facts);
  if (!hasProgram)
    gaps.unshift(
      'Dosya bir program kartına bağlı değil; belge gereklilikleri ve oran kuralı gösterilemiyor.',
    );
  else if (!hasCall) gaps.unshift('Dosya bir çağrıya bağlı değil; son tarihler izlenemiyor.');
  if (pendingReports)
    gaps.push(`${pendingReports} rapor dönemi için rapor hazırlanmamış ya da kuruma gönderilmemiş.`);
  if (openClaimCount) gaps.push(`${openClaimCount} destek talebi karara ya da ödemeye kadar izlenmeli.`);
  return gaps;
}
