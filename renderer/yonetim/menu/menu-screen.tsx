/*
 * Shows the menu's groups and sections with their switches, under a summary of the present state.
 * The places come from the signed-in user, the overrides from the stored menu state, and each
 * change goes through useMenuChange. A group is switched directly; a section passes through
 * changeSection, which asks first if closing it carries a warning. Users who may not manage the
 * menu see the same list with its switches disabled.
 */
import { useMemo } from 'react';
import { eachText } from '#kit/messages/each-text.ts';
import { PageHeader } from '#kit/page/page-header.tsx';
import { ConfirmDialog } from '#kit/record/alert-dialog.tsx';
import { useOpened } from '#kit/record/opened.ts';
import { useAuth } from '#kit/session/auth.ts';
import { isMenuManager, useMenuState } from '#renderer/app/menu/menu-state.ts';
import { menuPlaces } from '#renderer/app/routes/registry.ts';
import { formatDateTime } from '#shared/text/dates.ts';
import { menuSectionKey, WARNED_MENU_SECTIONS } from '#shared/yonetim/interface/menu.ts';
import { GroupRow } from './group-row.tsx';
import { type MenuSummary, menuOzeti } from './menu-summary.ts';
import { type SectionPlace, useMenuChange } from './use-menu-change.ts';

export function MenuScreen() {
  const { user } = useAuth();
  const { config, overrides } = useMenuState();
  const canManage = isMenuManager(user);
  // Worked out again only when the user changes; which groups are open isn't part of it but is
  // read from the overrides on each render.
  const places = useMemo(() => menuPlaces(user), [user]);
  const { busy, setGroup, setSection } = useMenuChange();
  // Keeps the section being asked about together with its warning, so the dialog below has all it
  // needs to word the question and to carry out the change.
  const question = useOpened<SectionPlace & { warning: string }>();

  const changeSection = (place: SectionPlace, enabled: boolean) => {
    // Looked up by the joined key of group and section. Most sections may have no entry, which
    // leaves the warning empty and skips the question.
    const warning = WARNED_MENU_SECTIONS[menuSectionKey(place.groupId, place.sectionId)];
    // Only closing a section with a warning asks first. Opening the same section, or closing one
    // without a warning, takes effect at once; for the asked case, setSection runs from the
    // dialog's confirm button, so a cancelled question changes nothing.
    if (enabled || !warning) setSection(place, enabled);
    else question.show({ ...place, warning });
  };

  // The config may not be there yet: the upgraded flag then counts as false and the line on the
  // last change is left out. While a change is running, busy disables the switches of all groups,
  // so a second one can't be started from them in between.
  return (
    <div className="grid grid-cols-1 max-w-4xl gap-5">
      <PageHeader
        title="Modüller ve menü"
        description="Menüde hangi başlıkların ve sekmelerin görüneceğini kuruluma göre seçin. Kapatma veri veya kod silmez."
      />
      <Summary summary={menuOzeti(places, overrides, canManage, config?.upgraded ?? false)} />
      <ul aria-label="Menü başlıkları" aria-busy={busy} className="divide-y rounded-lg border bg-surface">
        {places.map((place) => (
          <GroupRow
            key={place.id}
            place={place}
            overrides={overrides}
            upgraded={config?.upgraded ?? false}
            disabled={!canManage || busy}
            onGroup={(enabled) => setGroup(place, enabled)}
            onSection={changeSection}
          />
        ))}
      </ul>
      {config?.updatedAt && (
        <p className="text-muted text-sm">
          Son değişiklik: {formatDateTime(config.updatedAt)}
          {config.updatedBy && `, ${config.updatedBy}`}. Ayrıntı Yönetim &gt; Denetim izi ekranındadır.
        </p>
      )}
      {question.draw((place, frame) => (
        <ConfirmDialog
          {...frame}
          title={`${place.title} sekmesi kapatılsın mı?`}
          description={place.warning}
          confirmLabel="Sekmeyi kapat"
          destructive
          onConfirm={() => setSection(place, false)}
        />
      ))}
    </div>
  );
}

/**
 * Lays out sentences that menuOzeti has already worded: one headline, a list of points and
 * separate paragraphs. The last two are arrays of plain strings without ids, so eachText supplies
 * the key for each rendered element.
 */
function Summary({ summary: { neOluyor, dikkat, bekleyen } }: { summary: MenuSummary }) {
  return (
    <section aria-label="Özet" className="grid gap-1.5 rounded-lg border bg-surface px-4 py-3">
      <p className="font-semibold">{neOluyor}</p>
      <ul className="grid list-disc gap-1 pl-4 text-muted text-sm marker:text-muted">
        {dikkat.map(eachText((sentence, key) => <li key={key}>{sentence}</li>))}
      </ul>
      {bekleyen.map(
        eachText((sentence, key) => (
          <p key={key} className="text-sm">
            {sentence}
          </p>
        )),
      )}
    </section>
  );
}
