/*
 * Tells for each kind of audit input whether it is there, there in part or absent, with a short
 * Turkish detail for the user. A phrase is first worked out per kind from the context, and its
 * truthiness decides presence. The findings then decide between complete and partial: a kind that
 * some finding still names as missing is only partly there. So the findings have to be evaluated
 * on the same context before this runs.
 */
import { AUDIT_SCENARIOS } from '#shared/denetim/audit/catalogue/index.ts';
import { AUDIT_INPUT_KINDS, AUDIT_INPUT_META, type AuditInputKind } from '#shared/denetim/audit/inputs.ts';
import type { AuditFinding, AuditRiskResult } from '#shared/denetim/audit/result.ts';
import { formatDateTR } from '#shared/text/dates.ts';
import type { AuditEvalContext } from './toolkit/outcomes.ts';

/**
 * Only truthiness counts, so an empty string reads as absent just like false, null and undefined.
 */
type Presence = string | false | null | undefined;

/** What there is of each input, in a few words. */
function present({ cur, input }: AuditEvalContext): Record<AuditInputKind, Presence> {
  // `counted` gives nothing only for an undefined list: an empty one yields "0 ...", which is
  // truthy and counts as there. That is why `history` and `sector`, which are always arrays, have
  // their length tested first. VAT is counted in covered months, so one quarterly return adds 3.
  const { current, previous, history, sector, bankBalance, answers } = input;
  const entered = (block: object | undefined) => block && 'Bilgi girildi';
  const counted = (rows: readonly unknown[] | undefined, noun: string) => rows && `${rows.length} ${noun}`;
  return {
    mizan: current?.label,
    onceki_mizan: previous?.label,
    gelir_tablosu: cur?.income && 'Gelir ve gider hesapları açık',
    hareket_toplamlari: cur?.totals && 'Mizanda hareket toplamları var',
    kv_beyanname: input.beyanname && 'Beyanname okundu',
    gecmis_yillar: history.length > 0 && counted(history, 'yılın analizi var'),
    sektor: sector.length > 0 && counted(sector, 'sektör kaydı var'),
    banka_bakiye:
      bankBalance &&
      `${formatDateTR(bankBalance.date)} tarihli ${bankBalance.accountCount} hesap bakiyesi var`,
    kdv_beyan: counted(
      answers.kdv?.flatMap(({ covers }) => covers),
      'ayın özeti var',
    ),
    beyan_uyum: entered(answers.beyanUyum),
    banka_pos: entered(answers.bankaPos),
    sgk: entered(answers.sgk),
    profil: entered(answers.profil),
    tedarikci: counted(answers.tedarikci, 'tedarikçi var'),
    iliskili: counted(answers.iliskili, 'işlem var'),
    kurgan_anket: entered(answers.kurgan),
    uyum_sartlari: entered(answers.uyum),
    // No letter is nothing that the user could supply.
    yazi: counted(answers.yazilar ?? [], 'yazı kayıtlı'),
  };
}

/** An input that is there, and for which a scenario still waits, is there in part. */
export function readiness(
  ctx: AuditEvalContext,
  findings: readonly AuditFinding[],
): AuditRiskResult['readiness'] {
  const found = present(ctx);
  return AUDIT_INPUT_KINDS.map((input) => {
    const row = {
      input,
      ...AUDIT_INPUT_META[input],
      scenarioCount: AUDIT_SCENARIOS.filter(({ inputs }) => inputs.includes(input)).length,
    };
    const waiting = findings.filter(({ missingInputs }) => missingInputs.includes(input)).length;
    // Absence is decided before waiting: a kind without a phrase is `yok` however many findings
    // ask for it.
    if (!found[input]) return { ...row, status: 'yok', detail: 'Bu dönem için kayıt yok.' };
    return waiting
      ? { ...row, status: 'kismi', detail: `${found[input]}; ${waiting} senaryo hâlâ bilgi bekliyor.` }
      : { ...row, status: 'var', detail: `${found[input]}.` };
  });
}
