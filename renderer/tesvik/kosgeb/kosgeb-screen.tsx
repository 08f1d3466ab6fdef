import { useUrlFilters } from '../../app/context/url-filters.ts';
import { FileDetail } from './file-detail.tsx';
import { FileList } from './file-list.tsx';

/** The list of files, or the one that the address names. */
export function KosgebPage() {
  const [{ dosya, dosyaSirket }] = useUrlFilters();
  return typeof dosya === 'string' && typeof dosyaSirket === 'string' ? (
    <FileDetail key={dosya} fileId={dosya} companyId={dosyaSirket} />
  ) : (
    <FileList />
  );
}
