/*
 * Shows this computer's role with the evidence for it and saves what the user decides. The role
 * and evidence come from useRoleDetection; the user either confirms the role shown or opens an
 * editor and picks another. Both paths end in the same save, which sends the role, its evidence
 * and the version of the confirmed record.
 */
import { useState } from 'react';
import { BulletList } from '#kit/fields/bullet-list.tsx';
import { Card } from '#kit/fields/card.tsx';
import { ChoiceField } from '#kit/fields/choice-field.tsx';
import { QueryErrorNotice } from '#kit/messages/query-error-notice.tsx';
import { notifyError, notifySuccess } from '#kit/messages/toasts.ts';
import { ActionButton } from '#kit/page/action-button.tsx';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import { Button } from '#kit/primitives/button.tsx';
import { Skeleton } from '#kit/primitives/surface.tsx';
import type { RoleDetection } from '#shared/contracts/kaynak/ortam.ts';
import {
  effectiveRole,
  PROGRAM_ROLE_LABELS,
  PROGRAM_ROLES,
  type ProgramRole,
  ROLE_EVIDENCE_LIMITS,
} from '#shared/kaynak/ortam/roles.ts';
import { useApiMutation } from '../../../app/api/hooks.ts';
import { ROLE_TONES, useRoleDetection } from './role-line.tsx';

/**
 * The grounds that are saved with a role. If the choice matches the detected role, they are the
 * detected lines, cut to the limits for count and length. If not, those lines would speak for
 * another role, so one sentence naming both the chosen and the detected role takes their place.
 */
const evidenceFor = (chosen: ProgramRole, { role, evidence }: RoleDetection) =>
  chosen === role
    ? evidence.slice(0, ROLE_EVIDENCE_LIMITS.lines).map((line) => line.slice(0, ROLE_EVIDENCE_LIMITS.length))
    : [`Elle seçildi: ${PROGRAM_ROLE_LABELS[chosen]} (tespit: ${PROGRAM_ROLE_LABELS[role]}).`];

/** Whether this computer is the main machine or a terminal, for the user to confirm or correct. */
export function RoleCard() {
  const { data: detection, error, refetch } = useRoleDetection();
  /** None while the editor is closed. */
  const [choice, setChoice] = useState<ProgramRole | null>(null);
  // Success closes the editor; a failed save leaves it open with the choice intact, ready for
  // another try.
  const save = useApiMutation('kaynak.rolKaydet', {
    onSuccess({ role }) {
      setChoice(null);
      notifySuccess(`Bu bilgisayarın rolü kaydedildi: ${PROGRAM_ROLE_LABELS[role]}.`);
    },
    onError: notifyError,
  });
  // Comes before the check for missing data: a first load that failed has no detection either, and
  // would show the skeleton instead of a way to retry.
  if (error)
    return <QueryErrorNotice error={error} what="Bilgisayarın rolü" onRetry={() => void refetch()} />;
  if (!detection) return <Skeleton className="h-28" />;
  const { confirmed } = detection;
  const role = effectiveRole(detection);
  // Takes the role as an argument because the confirm button saves the role shown, while the
  // editor saves the pick. Version 0 is sent when no role was confirmed yet, otherwise the version
  // of the confirmed record.
  const saveButton = (chosen: ProgramRole, label: string) => (
    <ActionButton
      permission="create"
      module="analiz"
      variant="outline"
      disabled={save.isPending}
      onClick={() =>
        save.mutate({
          role: chosen,
          evidence: evidenceFor(chosen, detection),
          version: confirmed?.version ?? 0,
        })
      }
    >
      {label}
    </ActionButton>
  );
  // Once a role is confirmed, its stored evidence is listed in place of the detection's. The
  // confirm button appears only while nothing is confirmed and the role isn't 'bilinmiyor', so an
  // unknown role has to be chosen in the editor.
  return (
    <Card
      title="Bu bilgisayarın rolü"
      actions={
        <StatusBadge
          label={`${PROGRAM_ROLE_LABELS[role]}${confirmed ? ' (onaylandı)' : ''}`}
          tone={ROLE_TONES[role]}
        />
      }
    >
      <div className="wrap-anywhere text-sm">
        <BulletList items={(confirmed ?? detection).evidence} emptyText="" />
      </div>
      <div className="flex flex-wrap items-end gap-2">
        {choice ? (
          <>
            <ChoiceField
              className="w-48"
              label="Rol"
              values={PROGRAM_ROLES}
              labels={PROGRAM_ROLE_LABELS}
              value={choice}
              onChange={setChoice}
            />
            {saveButton(choice, 'Rolü kaydet')}
            <Button variant="ghost" onClick={() => setChoice(null)}>
              Vazgeç
            </Button>
          </>
        ) : (
          <>
            {!confirmed && role !== 'bilinmiyor' && saveButton(role, 'Rolü onayla')}
            <Button variant="outline" onClick={() => setChoice(role)}>
              Rolü değiştir
            </Button>
          </>
        )}
      </div>
    </Card>
  );
}
