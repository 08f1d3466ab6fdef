import { useNavigate } from '@tanstack/react-router';
import { CircleCheckIcon } from 'lucide-react';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { Button } from '#kit/primitives/button.tsx';

interface Props {
  title: string;
  description?: string;
  /** Where to see what came of the document. */
  result: { label: string; path: string; search?: Readonly<Record<string, string>> };
  onFinish(): void;
}

/** How an upload ends: on the way to what it was made for. */
export function FinishedUpload({ title, description, result, onFinish }: Props) {
  const navigate = useNavigate();
  return (
    <EmptyState
      icon={CircleCheckIcon}
      title={title}
      description={description}
      action={
        <div className="flex flex-wrap justify-center gap-2">
          <Button autoFocus onClick={() => void navigate({ to: result.path, search: result.search ?? {} })}>
            {result.label}
          </Button>
          <Button variant="outline" onClick={onFinish}>
            Yeni belge yükle
          </Button>
        </div>
      }
    />
  );
}
