import type english from '../../../../common/reasons/set-history';

export default {
  'venue-taken': 'Il y a déjà un autre lieu nommé « {name} »',
  'event-type-taken': 'Il y a déjà un autre type d’événement nommé « {name} »',
  'name-deleted': '« {name} » a été supprimé entre-temps',
} satisfies Record<keyof typeof english, string>;
