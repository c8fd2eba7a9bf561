/*
 * Lays out the preferences screen: a page header, then a titled card with the rules editor, which
 * does its own loading.
 */
import { MainCard } from '../../kit/cards/main-card';
import { PageHeader } from '../../kit/page/page-header';
import { useText } from '../../locales/use-text';
import { RoutingRulesEditor } from './routing-rules-editor';

export default function PreferencesPage() {
  const text = useText();
  return (
    <>
      <PageHeader />
      <MainCard title={text('rules.title')}>
        <RoutingRulesEditor />
      </MainCard>
    </>
  );
}
