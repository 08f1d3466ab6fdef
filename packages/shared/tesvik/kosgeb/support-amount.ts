// What the general support record of a file's line holds.
import type { SupportKind } from '../destek/catalogue.ts';
import type { AmountState, SupportDecision } from '../destek/support-records.ts';
import { comesNoMore, isOpenLine, type PlannedFile } from './cash.ts';
import { isWithdrawn, KOS_APPROVED_STAGES, KOS_GRANT_KINDS, type KosSupportState } from './codes.ts';

interface Line {
  id: string;
  status: 'aktif' | 'arsiv';
  supportKind: SupportKind;
  state: KosSupportState;
  officialAmountMinor: number | null;
  paidMinor: number | null;
  creditId: string | null;
  returnsLineId: string | null;
}

export interface RecordedSupport {
  decision: SupportDecision;
  amountState: AmountState;
  amountMinor: number | null;
}

/** What a refund or instalment comes to: as it was paid, until then as it is due. */
const refundOf = ({ state, paidMinor, officialAmountMinor }: Line): number =>
  (isOpenLine({ state }) ? (officialAmountMinor ?? paidMinor) : (paidMinor ?? officialAmountMinor)) ?? 0;

/** Of a line's money, what went back to KOSGEB or has to. */
export const returnedOf = (line: Pick<Line, 'id'>, lines: readonly Line[]): number =>
  lines
    .filter(
      ({ status, state, returnsLineId }) =>
        returnsLineId === line.id && status === 'aktif' && state !== 'iptal',
    )
    .reduce((sum, refund) => sum + refundOf(refund), 0);

/** Of a repayable support that was paid, what no instalment gives back yet. */
export const withoutInstalment = (line: Line, lines: readonly Line[]): number =>
  line.supportKind === 'geri_odemeli' &&
  !line.returnsLineId &&
  line.status === 'aktif' &&
  (line.state === 'odendi' || line.state === 'beklenen')
    ? Math.max(0, (line.paidMinor ?? 0) - returnedOf(line, lines))
    : 0;

/** What is granted while money is still to come, then what was paid; less what goes back of a grant. */
export function supportOfLine(file: PlannedFile, line: Line, lines: readonly Line[]): RecordedSupport {
  const { stage, decisionRef } = file;
  const { state, officialAmountMinor, paidMinor, supportKind } = line;
  const isReceived = state === 'odendi' || state === 'iade_edilecek' || comesNoMore(file, line);
  const whole = isReceived ? paidMinor : officialAmountMinor;
  // A repayable support is paid back in any case, and stays one.
  const isGrant = KOS_GRANT_KINDS.includes(supportKind);
  const returned = isGrant ? (state === 'iade_edilecek' ? whole : returnedOf(line, lines)) : 0;
  const left = whole === null ? null : Math.max(0, whole - (returned ?? 0));
  const gone = (decision: SupportDecision): RecordedSupport => ({
    decision,
    amountState: officialAmountMinor === null ? 'bilinmiyor' : decisionRef ? 'kesin' : 'on_hesap',
    amountMinor: officialAmountMinor,
  });
  if (isWithdrawn(line)) return gone('geri_alindi');
  if (stage === 'reddedildi') return gone('reddedildi');
  if (isReceived && !left) return gone('geri_alindi');
  return {
    decision: isReceived || KOS_APPROVED_STAGES.includes(stage) ? 'onaylandi' : 'basvuru',
    amountState: left === null ? 'bilinmiyor' : isReceived || decisionRef ? 'kesin' : 'on_hesap',
    amountMinor: left,
  };
}
