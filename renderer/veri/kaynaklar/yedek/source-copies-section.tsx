/*
 * Lists the copies of sources with the company each belongs to, and tells the user that they are
 * not part of the program's own backup. The copies come with a company id, so a second query
 * supplies the names.
 */
import { columnsOf } from '#kit/table/columns-of.tsx';
import type { SourceBackup } from '#shared/contracts/kaynak/yedek.ts';
import { useApiQuery } from '../../../app/api/hooks.ts';
import { CopiesTable } from './copies-table.tsx';

/** For the backup screen: what the program's own backups leave out. */
export function SourceCopiesSection() {
  const copies = useApiQuery('kaynak.kopyalar', {});
  // Archived companies are included because a copy may belong to one; without them its name cell
  // would be empty, as it is until this query answers.
  const { data: companies = [] } = useApiQuery('companies.list', { includeArchived: true });
  const names = new Map(companies.map(({ id, name }) => [id, name]));
  return (
    <section data-kaynak-kopyalari aria-label="Kaynak kopyaları" className="grid gap-2 *:min-w-0">
      <CopiesTable
        query={copies}
        firstColumns={[columnsOf<SourceBackup>().text('Şirket', ({ companyId }) => names.get(companyId))]}
        emptyText="Kopyalar, Veri > Kaynaklar ekranında bir yedek dosyası geri yüklenince açılır."
      />
      <p className="text-muted text-sm">
        Muhasebe programı yedeklerinden açılan kopyalar Zevra yedeğine girmez; onlardan okunmuş mizan ve
        yevmiyeler girer. Başka bir bilgisayarda yeniden senkron için programın yedek dosyasını saklayın.
      </p>
    </section>
  );
}
