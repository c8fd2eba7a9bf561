import { type ComponentType, lazy, type ReactNode, Suspense } from 'react';
import { hasHostedCloud } from '../../config/build-settings';
import { authoring } from '../authoring-slot';
import { fetchActiveRecipe } from '../pool-cloud';
import { useWizardStore } from './open-wizard';

/** Loads a tool when it is first shown. */
function onDemand<Props extends object>(load: () => Promise<{ default: ComponentType<Props> }>): ComponentType<Props> {
  const Tool: ComponentType<Props> = lazy(load);
  return (props) => (
    <Suspense fallback={null}>
      <Tool {...props} />
    </Suspense>
  );
}

const Recorder = onDemand(() => import('./recording/record-recipe-wizard'));
const Builder = onDemand(() => import('./builder/recipe-builder-wizard'));

function Wizard({ slug, children }: { slug: string; children: ReactNode }) {
  const wizard = useWizardStore((store) => store.wizard);
  if (wizard?.pool.slug !== slug) return children;
  return wizard.kind === 'recorder' ? <Recorder pool={wizard.pool} /> : <Builder pool={wizard.pool} />;
}

/** Puts the tools that make recipes where the record pools have a place for them. */
export function offerAuthoring(): void {
  authoring.PoolActions = onDemand(() => import('./pool-actions'));
  authoring.busySlug = () => useWizardStore.getState().wizard?.pool.slug;
  authoring.Wizard = Wizard;
  // The cloud writes the recipes and keeps them.
  if (!hasHostedCloud) return;
  authoring.PanelSection = onDemand(() => import('./editor/editor-section'));
  authoring.hasRecipe = (slug) => fetchActiveRecipe(slug).then(Boolean, () => false);
  authoring.startRecipeBuilder = (slug) => useWizardStore.getState().openWizard('builder', slug);
}
