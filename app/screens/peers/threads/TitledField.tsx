import {View} from 'react-native';
import {Field, Text} from '../../../shell/widgets';
import type {FieldProps} from '../../../shell/widgets/Field';

const MOST = 16;

/** A value that is there already, so that its name stands above it. Blanks beside it are dropped while it is typed. */
export const TitledField = ({onChangeText, ...props}: FieldProps) => (
  <View>
    <Text kind="second" color="soft" aria-hidden>
      {props.label}
    </Text>
    <Field
      maxLength={MOST}
      autoCapitalize="none"
      autoCorrect={false}
      onChangeText={(text) => onChangeText?.(text.trim())}
      {...props}
    />
  </View>
);
