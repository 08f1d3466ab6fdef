import { GuardedLink } from '#kit/form/guarded-link.tsx';
import { usePermission } from '#kit/session/permission.ts';
import { hasScreen } from '#renderer/app/routes/registry.ts';

const NAKIT_PLAN_ROUTE = '/nakit/nakit-plani';
const PLAN_PHRASE = /((?:13 haftalık )?nakit planı\p{L}*)/giu;

/** The parts at odd positions are the mentions of the cash plan, each with its suffix. */
export const splitCashPlanText = (text: string): string[] => text.split(PLAN_PHRASE);

export function CashPlanLinkedText({ text }: { text: string }) {
  const { canModule } = usePermission();
  if (!canModule('analiz') || !hasScreen(NAKIT_PLAN_ROUTE)) return text;
  return splitCashPlanText(text).map((part, index) =>
    index % 2 ? (
      // biome-ignore lint/suspicious/noArrayIndexKey: the parts of one sentence never change places
      <GuardedLink key={index} to={NAKIT_PLAN_ROUTE} className="text-accent hover:underline">
        {part}
      </GuardedLink>
    ) : (
      part
    ),
  );
}
