/*
 * Shows the settings as tabs, with the open one kept in the address as `sekme`. The address picks
 * the tab, the user's access decides whether its content is let through, and choosing another tab
 * writes the address again. Cards within the tab report unsaved edits through a context; the
 * screen collects their keys and registers itself as an open form while there is at least one.
 */
import { useCallback, useState } from 'react';
import { useOpenForm } from '#kit/form/open-forms.ts';
import { GomuluEkran } from '#kit/page/embedded-screen.tsx';
import { PageHeader } from '#kit/page/page-header.tsx';
import { Tabs, TabsContent, TabsList, TabsTrigger } from '#kit/primitives/tabs.tsx';
import { useAuth } from '#kit/session/auth.ts';
import { useUrlFilters } from '#renderer/app/context/url-filters.ts';
import { sekmeErisimi } from '#renderer/app/gates/tab-access.ts';
import { SekmeKapisi } from '#renderer/app/gates/tab-gate.tsx';
import { sekmeOzeti } from '#renderer/app/gates/tab-summary.ts';
import { findRoute } from '#renderer/app/routes/registry.ts';
import { AYARLAR_SEKME_TANIMLARI, type SettingsTabDefinition } from './tabs.tsx';
import { UnsavedEditsContext } from './unsaved.ts';

/** The keys of the cards that hold unsaved edits, and the way in which they report them. */
function useUnsavedEdits() {
  const [dirtyKeys, setDirtyKeys] = useState<readonly string[]>([]);
  // Kept the same over all renders, because it is the value of the context: a new function each
  // time would render every reader of the context again.
  const report = useCallback((key: string, dirty: boolean) => {
    setDirtyKeys((keys) => {
      // Returning the same array makes React skip the update when nothing changed. With
      // ['oturum'], reporting 'oturum' as dirty again returns that array, and reporting it as not
      // dirty gives []. No key can stand in the list twice.
      if (keys.includes(key) === dirty) return keys;
      return dirty ? [...keys, key] : keys.filter((other) => other !== key);
    });
  }, []);
  return { unsaved: dirtyKeys.length > 0, report };
}

export function SettingsScreen() {
  const { user } = useAuth();
  const [{ sekme }, setFilters] = useUrlFilters();
  const { unsaved, report } = useUnsavedEdits();
  // One registration stands for all cards of the tab, so it ends only when the last dirty key is
  // gone.
  useOpenForm(unsaved, {
    unsaved: 'Bu sekmede kaydetmediğiniz değişiklikler var. Ayrılırsanız kaybolurlar.',
    lostBy: 'ekran',
    withinScreen: true,
  });
  // A tab that leads to a route is dropped when that route isn't registered; one without `leadsTo`
  // is always kept.
  const tabs = AYARLAR_SEKME_TANIMLARI.filter(({ leadsTo }) => !leadsTo || findRoute(leadsTo));
  // A missing or unknown `sekme` falls back to the first tab. A known tab that the user may not
  // open is still chosen, and the gate around the content deals with it.
  const tab = tabs.find(({ value }) => value === sekme) ?? tabs[0];
  // Stands after the hooks, which must run in the same order on every render.
  if (!tab) return null;

  // The summary in the header, the disabled tabs and the gate all ask here, so they can't disagree
  // about a tab.
  const accessOf = ({ value }: SettingsTabDefinition) => sekmeErisimi(value, user);
  // The capital letter is needed: JSX takes a lower-case name for an HTML element.
  const Content = tab.content;
  return (
    <div className="grid gap-5">
      <PageHeader
        title="Ayarlar ve Hesabım"
        description={tab.description}
        helpTopic={tab.helpTopic}
        ozet={{ girdi: sekmeOzeti(tab.value, accessOf(tab)) }}
      />
      <Tabs
        // The focus alone opens nothing: it comes back to a tab that the user chose not to open.
        activationMode="manual"
        value={tab.value}
        onValueChange={(value) => setFilters({ sekme: value })}
      >
        <AyarlarSekmeleri
          tabs={tabs}
          reasons={new Map(tabs.map((known) => [known.value, accessOf(known).neden]))}
        />
        <TabsContent value={tab.value}>
          <UnsavedEditsContext value={report}>
            <SekmeKapisi erisim={accessOf(tab)}>
              <GomuluEkran>
                <Content />
              </GomuluEkran>
            </SekmeKapisi>
          </UnsavedEditsContext>
        </TabsContent>
      </Tabs>
    </div>
  );
}

interface TabsProps {
  tabs: readonly SettingsTabDefinition[];
  /** Why the user may not open a tab, by its value. */
  reasons: ReadonlyMap<string, string | null>;
}

/**
 * Draws the row of tabs. A tab with a reason is disabled and shows that reason as its tooltip,
 * where others show their label.
 */
function AyarlarSekmeleri({ tabs, reasons }: TabsProps) {
  return (
    <TabsList variant="line" aria-label="Ayarlar bölümleri" className="flex-wrap">
      {tabs.map(({ value, label, icon: Icon }) => {
        // Null and a missing entry both mean that the tab can be opened.
        const reason = reasons.get(value);
        return (
          <TabsTrigger
            key={value}
            value={value}
            disabled={Boolean(reason)}
            data-sekme-pasif={reason ? '1' : undefined}
            title={reason ?? label}
          >
            <Icon aria-hidden />
            {label}
          </TabsTrigger>
        );
      })}
    </TabsList>
  );
}
