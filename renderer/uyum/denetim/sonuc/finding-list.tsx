/*
 * Lists audit findings as cards that show the level, the reason, a remedy where attention is
 * needed and, on demand, the threshold and documents. The list keeps the order it is given;
 * byWeightOfRisk is there for callers that want the gravest first. One action form serves all
 * cards: a card's button opens it with that card's finding. The levels of the previous record,
 * matched by finding code, let a card say whether the risk rose or fell.
 */
import { ChevronDownIcon, ChevronUpIcon } from 'lucide-react';
import { useState } from 'react';
import { FactList } from '#kit/fields/fact-list.tsx';
import { ProvenancePopover } from '#kit/figures/provenance-popover.tsx';
import { ActionButton } from '#kit/page/action-button.tsx';
import { DefterKalemRozeti } from '#kit/page/defter-kalem-rozeti.tsx';
import { Button } from '#kit/primitives/button.tsx';
import type { AuditOverview } from '#shared/contracts/denetim/audit-risk.ts';
import {
  AUDIT_LEVEL_LABELS,
  type AuditLevel,
  agencyText,
  familyLabel,
  gravestFirst,
  LEVEL_RANK,
  needsAttention,
} from '#shared/denetim/audit/labels.ts';
import { type AuditFinding, applies } from '#shared/denetim/audit/result.ts';
import { useActionForm } from '../aksiyon/action-form.ts';
import { InputLink, LevelBadge } from '../frame/parts.tsx';

export function FindingList({
  findings,
  overview,
}: {
  findings: readonly AuditFinding[];
  overview: AuditOverview;
}) {
  // The drawer is rendered once, beside the list and not in each card.
  const { open, drawer } = useActionForm(overview);
  return (
    <>
      <ul className="grid grid-cols-1 gap-2">
        {findings.map((finding) => (
          <FindingCard
            key={finding.code}
            finding={finding}
            before={overview.previous?.levels[finding.code]}
            onAction={() => open({ finding })}
          />
        ))}
      </ul>
      {drawer}
    </>
  );
}

/**
 * Weight matters only when gravestFirst returns 0. For equally grave findings of weight 3 and 5
 * the result is 5 - 3 = 2, which puts the heavier one first.
 */
export const byWeightOfRisk = (a: AuditFinding, b: AuditFinding) => gravestFirst(a, b) || b.weight - a.weight;

function FindingCard({
  finding,
  before,
  onAction,
}: {
  finding: AuditFinding;
  before: AuditLevel | undefined;
  onAction(): void;
}) {
  const { title, level, value, valueText, reason, remedy, applicability, missingInputs } = finding;
  // Held per card, so several can be unfolded at the same time.
  const [open, setOpen] = useState(false);
  // A finding marked "eksik" has no rating, so neither its value nor a change is shown.
  const rated = level !== 'eksik';
  // There may be no earlier level, and a step to or from "eksik" is neither a rise nor a fall, so
  // a change needs a real rating on both sides.
  const changed = rated && before && before !== 'eksik' && before !== level;
  // A lower LEVEL_RANK is graver: moving from rank 2 to rank 1 reads "Yükseldi". Where the finding
  // doesn't apply, the applicability reason takes the place of the finding's own, and the level
  // badge and missing input links are left out.
  return (
    <li className="grid grid-cols-1 gap-1.5 rounded-md border bg-surface p-3 text-sm">
      <div className="flex flex-wrap items-center gap-2">
        {applies(finding) && <LevelBadge level={level} />}
        <DefterKalemRozeti status={applicability?.status} reason={applicability?.reason} />
        <h3 className="min-w-0 flex-1 font-medium">{title}</h3>
        {changed && (
          <span className="text-muted text-xs">{`${LEVEL_RANK[level] < LEVEL_RANK[before] ? 'Yükseldi' : 'Düştü'}; önceki kayıtta ${AUDIT_LEVEL_LABELS[before]}`}</span>
        )}
        {rated && (
          <ProvenancePopover sources={value.sources} note={value.note}>
            <Button variant="link" className="tabular-nums">
              {value.status === 'tahmini' && '~'}
              {valueText}
            </Button>
          </ProvenancePopover>
        )}
      </div>
      <p>{applies(finding) ? reason : applicability?.reason}</p>
      {needsAttention(finding) && (
        <p>
          <span className="font-medium">Çözüm önerisi: </span>
          {remedy}
        </p>
      )}
      <div className="flex flex-wrap items-center gap-x-3 gap-y-1">
        <Button variant="ghost" size="sm" aria-expanded={open} onClick={() => setOpen(!open)}>
          {open ? <ChevronUpIcon /> : <ChevronDownIcon />}
          Eşik ve belgeler
        </Button>
        {needsAttention(finding) && (
          <ActionButton variant="outline" size="sm" permission="create" module="uyum" onClick={onAction}>
            Aksiyon aç
          </ActionButton>
        )}
        {applies(finding) && missingInputs.map((input) => <InputLink key={input} input={input} />)}
        <span className="ml-auto text-muted text-xs">
          {familyLabel(finding.family)} · {agencyText(finding.agencies)}
        </span>
      </div>
      {open && (
        <FactList
          items={{
            'Neye bakar': finding.whatItChecks,
            Eşik: finding.thresholdText,
            Kanıt: finding.evidence.join('; '),
            'Hazırlanacak belgeler': finding.documents.join('; '),
            Dayanak: finding.sources.map((source) => source.title).join('; '),
            Ağırlık: finding.weight,
          }}
        />
      )}
    </li>
  );
}
