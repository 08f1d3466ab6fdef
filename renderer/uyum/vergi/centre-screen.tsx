import { Link } from '@tanstack/react-router';
import { PageHeader } from '#kit/page/page-header.tsx';
import { Button } from '#kit/primitives/button.tsx';
import { KAYITLI_HESAPLAR, toolPath } from '#shared/vergi/paths.ts';
import { VERGI_ARAC_TANIMLARI, type VergiAraci } from '#shared/vergi/tools.ts';

const GROUPS: Readonly<Record<string, readonly VergiAraci[]>> = {
  'Kazanç vergileri': ['kurumlar', 'geciciVergi', 'gelir'],
  'KDV ve işlem vergileri': ['kdv', 'kdvIade', 'makbuz', 'damga', 'mtv'],
  'Dönem sonu ve değerleme': ['amortisman', 'yenidenDegerleme', 'reeskont'],
  'Gider kısıtlamaları ve ilişkili kişiler': ['binekOto', 'finansman', 'adat', 'transferFiyat'],
  Teşvikler: ['tesvik', 'indirimliKv'],
};

export function VergiHesaplayicilariPage() {
  return (
    <div className="grid min-w-0 gap-4">
      <PageHeader
        title="Vergi Hesaplayıcıları"
        description="Bir hesaplayıcı seçin. Oran ve hadler Parametreler defterinden okunur; her sonuç adımlarıyla gelir."
        ozet={false}
        actions={
          <Button variant="outline" asChild>
            <Link to={KAYITLI_HESAPLAR}>Kayıtlı hesaplar</Link>
          </Button>
        }
      />
      {Object.entries(GROUPS).map(([title, tools]) => (
        <section key={title} aria-label={title} className="grid gap-2">
          <h2 className="font-medium text-muted text-sm">{title}</h2>
          <div className="grid grid-cols-[repeat(auto-fill,minmax(15rem,1fr))] gap-3">
            {tools.map((arac) => (
              <Link
                key={arac}
                to={toolPath(arac)}
                className="grid content-start gap-1 rounded-lg border bg-surface p-3 shadow-raised hover:border-accent"
              >
                <span className="font-semibold">{VERGI_ARAC_TANIMLARI[arac].ad}</span>
                <span className="text-muted text-sm">{VERGI_ARAC_TANIMLARI[arac].aciklama}</span>
              </Link>
            ))}
          </div>
        </section>
      ))}
    </div>
  );
}
