import type { ReactNode } from 'react';

interface CellButtonProps {
  title: string;
  disabled?: boolean;
  onClick: () => void;
  children: ReactNode;
}

export function CellButton({ title, ...button }: CellButtonProps) {
  return <button type="button" className="cell-button" tabIndex={-1} title={title} aria-label={title} {...button} />;
}
