/*
 * Lets the user choose a portal and open, bring forward or close its window. What is shown about
 * the window comes from the `durum` prop, while the component itself holds just the chosen portal.
 * Neither mutation's result is read here, so the button texts, the close button and the lock on
 * the portal choice change once the parent passes a new `durum`.
 */
import { ExternalLinkIcon } from 'lucide-react';
import { useState } from 'react';
import { SelectField } from '#kit/fields/controlled-fields.tsx';
import { notifyError } from '#kit/messages/toasts.ts';
import { ActionButton } from '#kit/page/action-button.tsx';
import { LEVHA_PORTALLARI, type LevhaOturumDurumu } from '#shared/contracts/belge/levha-oturum.ts';
import { useApiMutation } from '../../app/api/hooks.ts';

type Portal = (typeof LEVHA_PORTALLARI)[number];

/**
 * The Record over Portal makes a portal added to LEVHA_PORTALLARI a compile error until it gets a
 * name here.
 */
const PORTAL_NAMES: Readonly<Record<Portal, string>> = {
  dijital: 'Dijital Vergi Dairesi',
  interaktif: 'İnteraktif Vergi Dairesi',
  edevlet: 'e-Devlet',
};

/**
 * Missing window support is tested first, so it is the reason shown even when `etkin` is false
 * too. Null means that neither reason applies.
 */
function whyNoWindow({ etkin, pencereDestegi }: LevhaOturumDurumu): string | null {
  if (!pencereDestegi) return 'Bu bilgisayarda portal penceresi açılamıyor.';
  return etkin ? null : 'Dış bağlantı bu oturumda kapalı.';
}

/** Opens and closes the window in which the user signs in to a portal. */
export function PortalBar({ durum }: { durum: LevhaOturumDurumu }) {
  const [portal, setPortal] = useState<Portal>('dijital');
  const open = useApiMutation('levhaOturum.ac', { onError: notifyError });
  const close = useApiMutation('levhaOturum.kapat', { onError: notifyError });
  // While `pencereAcik` is true the first button still sends `levhaOturum.ac`, now worded as
  // bringing the window forward, and the portal cannot be changed.
  const { pencereAcik, yakalanan, guvence } = durum;
  return (
    <div className="grid gap-2">
      <div className="flex flex-wrap items-end gap-2">
        <SelectField
          label="Portal"
          className="w-60"
          value={portal}
          disabled={pencereAcik}
          options={LEVHA_PORTALLARI.map((value) => ({ value, label: PORTAL_NAMES[value] }))}
          onChange={(chosen) => setPortal(LEVHA_PORTALLARI.find((known) => known === chosen) ?? portal)}
        />
        <ActionButton
          permission="import"
          module="yonetim"
          variant={pencereAcik || yakalanan ? 'outline' : 'default'}
          disabledReason={whyNoWindow(durum)}
          disabled={open.isPending}
          onClick={() => open.mutate({ portal })}
        >
          <ExternalLinkIcon />
          {pencereAcik
            ? 'Levha penceresini öne getir'
            : open.isPending
              ? 'Pencere açılıyor…'
              : 'Levha penceresini aç'}
        </ActionButton>
        {pencereAcik && (
          <ActionButton permission="import" module="yonetim" variant="ghost" onClick={() => close.mutate({})}>
            Levha penceresini kapat
          </ActionButton>
        )}
      </div>
      <p className="text-muted text-xs">{guvence}</p>
    </div>
  );
}
