import type { ObservedElement, SerializedElement } from '../../../common/dj-pool-authoring';
import { withoutTypedValues } from '../search/page-html';

/** Where the HTML of an element was cut, half a field may stand at its end. */
const CUT_TAG = /<[^\s<>"]+(?:\s(?:[^">]|"[^"]*")*(?:"[^"]*)?)?$/;

/** What the user did, fit to leave the computer. */
export function withoutSecrets<Observed extends ObservedElement>(observed: Observed): Observed {
  const { target, parents, siblings } = observed;
  return {
    ...observed,
    target: target && cleaned(target),
    parents: parents.map(cleaned),
    siblings: siblings.map(cleaned),
  };
}

function cleaned(element: SerializedElement): SerializedElement {
  const { truncated, tagName, attrs } = element;
  const whole = truncated ? element.outerHTML.replace(CUT_TAG, '') : element.outerHTML;
  const outerHTML = withoutTypedValues(whole);
  const isSecret = tagName === 'input' && outerHTML !== whole;
  return { ...element, outerHTML, attrs: isSecret ? { ...attrs, value: '' } : attrs };
}
