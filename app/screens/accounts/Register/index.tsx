/*
 * Fills the shared code page with the requests for a new account: first a verification code, then
 * the account itself. The configuration decides which of two register actions takes the account.
 * The outcome callbacks travel with either one, so the page notices no difference.
 */
import {genDefaultRegisterBody} from '../../../common/newMesh';
import {devAttrParams} from '../../../common/products';
import {config} from '../../../configs/config';
import {say} from '../../../utils/say';
import {type AccountPageProps, serverOf} from '../shared/accountPages';
import {CodeAccountPage} from '../shared/CodeAccountPage';

export {mapStateToProps} from '../shared/accountPages';

/** The user logs in afterwards, on the start screen. */
export const LayoutComponent = (props: AccountPageProps) => {
  const {actions, navigation} = props;
  const serverAddr = serverOf(props);
  return (
    <CodeAccountPage
      serverAddr={serverAddr}
      title="RegisteredAccount"
      button="REGISTER"
      done="RegisterSuccessful"
      say={(key, {isBusy, ...look}) => say(key, {...look, isModal: isBusy})}
      askCode={(phoneOrEmail, outcome) => actions.getVcode({serverAddr, phoneOrEmail, ...outcome})}
      send={({email: phoneOrEmail, code: verifCode, password}, outcome) => {
        // The page calls its entry email, but a phone number may stand there too, hence the
        // renaming for the server.
        const account = {phoneOrEmail, password, verifCode, ...outcome};
        // In the other branch the default body comes first, so a field of the account wins over a
        // default of the same name.
        if (config.configDevLocal1st) {
          actions.registerAccount({serverAddr, ...account});
        } else {
          actions.register({...genDefaultRegisterBody({config, devAttrParams}), ...account});
        }
      }}
      // The login shows it.
      onDone={actions.saveUserPhone}
      onBack={navigation.goBack}
    />
  );
};
