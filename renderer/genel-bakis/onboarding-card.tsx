/*
 * Shows the setup steps with their progress and a way to each step's screen, or just a button to
 * bring the list back once it is dismissed. Steps and the dismissed flag come from the overview
 * summary. Hiding and showing are sent as mutations and change nothing locally, so the card
 * switches form when it is given a new summary.
 */
import { CircleCheckIcon, CircleIcon } from 'lucide-react';
import { classes } from '#kit/classes.ts';
import { Card } from '#kit/fields/card.tsx';
import { notifyError } from '#kit/messages/toasts.ts';
import { ActionButton } from '#kit/page/action-button.tsx';
import { Button } from '#kit/primitives/button.tsx';
import { usePermission } from '#kit/session/permission.ts';
import type { OverviewSummary } from '#shared/ozet/overview/cards.ts';
import { STEP_ACTIONS } from '#shared/ozet/overview/day.ts';
import { withPossessive } from '#shared/text/suffixes.ts';
import { useApiMutation } from '../app/api/hooks.ts';
import { openAddFromSource, sirketEklemeEylemleri } from '../app/links/company-actions.tsx';
import { useCanOpen, useGoTo } from '../app/links/use-links.ts';
import { Item, Items, ItemTitle } from './panel.tsx';

type Onboarding = NonNullable<OverviewSummary['onboarding']>;

export function OnboardingCard({ card: { steps, dismissed } }: { card: Onboarding }) {
  const hide = useApiMutation('genelbakis.baslangicGizle', { onError: notifyError });
  const show = useApiMutation('genelbakis.baslangicGoster', { onError: notifyError });
  const canOpen = useCanOpen();
  const goTo = useGoTo();
  const { reasonFor } = usePermission();
  // This return must stay below the hooks: the card can change between its two forms while
  // mounted, and React needs the same hooks in the same order on each render.
  if (dismissed)
    return (
      <Button
        variant="link"
        size="sm"
        className="justify-self-start"
        disabled={show.isPending}
        onClick={() => show.mutate({})}
      >
        Başlangıç adımlarını göster
      </Button>
    );
  // The first step not done, or undefined when all are. With steps done, open, open, the second
  // gets the filled button and the third an outlined one. The comparison below is by object
  // identity, so both must come from the same steps array.
  const next = steps.find(({ done }) => !done);
  return (
    <Card
      title="Başlangıç adımları"
      description={`${steps.length} adımın ${withPossessive(steps.filter(({ done }) => done).length)} tamamlandı.`}
      actions={
        <Button variant="ghost" size="sm" disabled={hide.isPending} onClick={() => hide.mutate({})}>
          Gizle
        </Button>
      }
      className="gap-2"
    >
      <Items>
        {steps.map((one) => {
          // The default turns a missing detail into null, which Item accepts and leaves out of its
          // line.
          const { id, title, done, route, detail = null } = one;
          // Either false or a function. False makes the title plain text and drops the step's
          // button, so a user who cannot open the route gets no dead link. The extra button of the
          // 'veri' step does not depend on this; it has its own disabledReason, worked out from
          // the user's permissions.
          const open = canOpen(route) && (() => void goTo({ path: route }));
          const Mark = done ? CircleCheckIcon : CircleIcon;
          return (
            <Item
              key={id}
              before={
                <Mark
                  role="img"
                  aria-label={done ? 'Tamamlandı' : 'Bekliyor'}
                  className={classes('size-4 shrink-0', done ? 'text-success' : 'text-muted')}
                />
              }
              title={<ItemTitle onOpen={open}>{title}</ItemTitle>}
              details={[detail]}
            >
              {!done && id === 'veri' && (
                <ActionButton
                  variant="outline"
                  size="sm"
                  data-adim-eylem="kaynaktan-ekle"
                  disabledReason={sirketEklemeEylemleri(reasonFor).kaynak}
                  onClick={openAddFromSource}
                >
                  Programdan ekleyin
                </ActionButton>
              )}
              {!done && open && (
                <Button
                  variant={one === next ? 'default' : 'outline'}
                  size="sm"
                  data-adim-eylem={route}
                  onClick={open}
                >
                  {STEP_ACTIONS[id]}
                </Button>
              )}
            </Item>
          );
        })}
      </Items>
    </Card>
  );
}
