import {t} from '../../../configs/t';
import {Message} from '../../../shell/widgets';

interface ErrorHandleProps {
  infoText?: string;
  buttonText?: string;
  onPress?: () => void;
}

/** Something could not be had, and may be asked for again. */
export const ErrorHandle = ({infoText, buttonText, onPress = () => undefined}: ErrorHandleProps) => (
  <Message
    picture="no-answer"
    title={infoText ?? t('NetworkError')}
    button={{label: buttonText ?? t('Recapture'), onPress}}
  />
);
