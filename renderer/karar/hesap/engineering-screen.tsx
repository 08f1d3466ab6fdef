/*
 * Draws the catalogue of engineering economy methods as one card for each chapter, with every
 * method's formula, its relation and a button to the calculator that applies it. All of the
 * methods come from EE_CATALOG; the page itself holds only the introduction and the notice.
 */
import { ArrowRight } from 'lucide-react';
import { openScreen } from '#kit/page/open-screen.ts';
import { PageHeader } from '#kit/page/page-header.tsx';
import { Button } from '#kit/primitives/button.tsx';
import { CardSection, Notice } from '../form/fields.tsx';
import { EE_CATALOG } from './araclar/ee-catalog.ts';

export function MuhendislikPage() {
  // Map.groupBy keeps chapters in the order in which they first appear and entries in catalogue
  // order, so the catalogue alone sets the layout. The name serves as the React key, so it must be
  // unique within its chapter.
  return (
    <div className="grid min-w-0 gap-4">
      <PageHeader
        eyebrow="Hesaplayıcılar"
        title="Mühendislik Ekonomisi"
        ozet={false}
        description="Bir yatırımın parasal karşılığını ölçen yerleşik yöntemler basitten karmaşığa: faiz ve eşdeğerlik, özel seriler, değerleme ölçütleri ve yenileme kararı."
      />
      <Notice>
        Hesaplar mühendislik ekonomisi literatüründe yerleşik standart formüllerle kurulmuştur ve çözülmüş
        kitap örnekleriyle test edilmiştir. Kaynaklarda tek bir yerleşik formülü bulunmayan hesaplar
        (rantabilite, Beta-II standart sapması) bilinçli olarak eklenmemiştir. Sonuçlar yatırım tavsiyesi
        değildir.
      </Notice>
      {[...Map.groupBy(EE_CATALOG, ({ chapter }) => chapter)].map(([chapter, entries]) => (
        <CardSection key={chapter} title={chapter}>
          <div className="grid gap-4 lg:grid-cols-2">
            {entries.map(({ name, formula, relation, route }) => (
              <div key={name} className="grid content-start justify-items-start gap-1.5">
                <strong>{name}</strong>
                <p className="w-full rounded-md bg-sunken px-2 py-1 font-mono text-sm">{formula}</p>
                <p className="text-muted text-sm">{relation}</p>
                <Button size="sm" variant="outline" onClick={() => openScreen(route)}>
                  Hesaplayıcıyı aç <ArrowRight />
                </Button>
              </div>
            ))}
          </div>
        </CardSection>
      ))}
    </div>
  );
}
