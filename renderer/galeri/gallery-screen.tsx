/*
 * Draws the component gallery as a row of tabs with the samples of one part below. PARTS is both
 * the list of tabs and the map from a tab's value to its component, so a new part needs one entry
 * there. The open part is not held in local state: it is read from the URL filter 'bolum', and
 * choosing a tab writes that filter.
 */
import type { ComponentType } from 'react';
import { PageHeader } from '#kit/page/page-header.tsx';
import { type Tab, TabBar } from '#kit/page/tab-bar.tsx';
import { useUrlFilters } from '../app/context/url-filters.ts';
import { StandartIceAktarmaDemo } from '../veri/ice-aktarma/standart-ice-aktarma-demo.tsx';
import { BasicSamples } from './bolumler/basics.tsx';
import { FieldSamples } from './bolumler/fields.tsx';
import { FigureSamples } from './bolumler/figures.tsx';
import { FormSamples } from './bolumler/forms.tsx';
import { PageSamples } from './bolumler/page.tsx';
import { ReportSamples } from './bolumler/reports.tsx';
import { SourceSamples } from './bolumler/sources.tsx';
import { StepSamples } from './bolumler/steps.tsx';
import { TableSamples } from './bolumler/tables.tsx';
import { WizardSamples } from './bolumler/wizard.tsx';

/** The parts of the gallery: one line each. */
const PARTS: readonly (Tab & { samples: ComponentType })[] = [
  { value: 'temel', label: 'Temel parçalar', samples: BasicSamples },
  { value: 'sayfa', label: 'Sayfa', samples: PageSamples },
  { value: 'alan', label: 'Alanlar', samples: FieldSamples },
  { value: 'form', label: 'Formlar ve pencereler', samples: FormSamples },
  { value: 'rakam', label: 'Rakamlar', samples: FigureSamples },
  { value: 'tablo', label: 'Tablolar', samples: TableSamples },
  { value: 'rapor', label: 'Raporlar', samples: ReportSamples },
  { value: 'adim', label: 'Adımlar', samples: StepSamples },
  { value: 'sihirbaz', label: 'Sihirbaz', samples: WizardSamples },
  { value: 'ice-aktarma', label: 'İçe aktarma', samples: StandartIceAktarmaDemo },
  { value: 'kaynak', label: 'Veri kaynakları', samples: SourceSamples },
];

/** Shows every component of the kit in its states, with made-up data. */
export function GalleryScreen() {
  const [{ bolum }, setFilters] = useUrlFilters();
  // A missing or unknown value in the URL falls back to the first part, 'temel'.
  const part = PARTS.find(({ value }) => value === bolum) ?? PARTS[0];
  // Satisfies the type checker, for which the first element may be undefined; PARTS has entries,
  // so the screen does not end here.
  if (!part) return null;
  // The value comes from the part found, not from the URL, so the marked tab matches the samples
  // even after the fallback. The capital letter in Samples is needed, since JSX reads a lowercase
  // name as an HTML tag. Switching parts mounts another component, so state inside the samples is
  // lost.
  const { value, samples: Samples } = part;
  return (
    <div className="grid gap-5">
      <PageHeader
        title="Bileşen galerisi"
        description="Ekranların kurulduğu parçalar, örnek verilerle."
        helpTopic={null}
      />
      <TabBar tabs={PARTS} value={value} onChange={(next) => setFilters({ bolum: next }, { replace: false })}>
        <div className="grid gap-5">
          <Samples />
        </div>
      </TabBar>
    </div>
  );
}
