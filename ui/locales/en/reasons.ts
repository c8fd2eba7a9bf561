/*
 * Turns the reasons shared with other parts of the program into messages, so their list is kept in
 * one place.
 */
import { reasons } from '../../../common/reasons';
import { toReasonMessages } from '../reason-messages';

/**
 * Worked out once, when the module is first imported; later imports get the same object.
 */
export default toReasonMessages(reasons);
