import { z } from 'zod';
import { Notice } from '#kit/form/notice.tsx';
import type { CheckDto } from '#shared/belge/taninma/kontroller/check.ts';

const unreadSchema = z.object({ errors: z.array(z.object({ rowNo: z.int(), message: z.string() })) });

/** The rows of the file that gave no line, each with its account and what stood in it. */
export function UnreadRows({ checks }: { checks: readonly CheckDto[] }) {
  const { data } = unreadSchema.safeParse(checks.find(({ code }) => code === 'TUTAR_OKUMA')?.detail);
  if (!data) return null;
  return (
    <Notice tone="warning">
      <p>Şu satırlar mizana alınmadı; dosyayı düzeltin ya da hesapları önizlemede ekleyin.</p>
      <ul className="wrap-anywhere mt-1 max-h-32 overflow-y-auto">
        {data.errors.map(({ rowNo, message }) => (
          <li key={`${rowNo} ${message}`}>
            Satır {rowNo}: {message}
          </li>
        ))}
      </ul>
    </Notice>
  );
}
