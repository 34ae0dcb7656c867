/*
 * Fills the shared code page with the two requests that replace a forgotten password: the first
 * asks for a verification code, the second sends that code with the new password. Each request
 * spreads in the outcome callbacks it is given, which is how the page learns the result.
 */
import {t} from '../../../configs/t';
import {type AccountPageProps, serverOf} from '../shared/accountPages';
import {CodeAccountPage} from '../shared/CodeAccountPage';

export {mapStateToProps} from '../shared/accountPages';

export const LayoutComponent = (props: AccountPageProps) => {
  const {actions, navigation} = props;
  // Taken once for both requests, so that the code goes back to the server that was asked for it.
  const serverAddr = serverOf(props);
  return (
    <CodeAccountPage
      serverAddr={serverAddr}
      title="ForgotPassword"
      button="Reset"
      done="ChangedSuccessfully"
      say={(key, {ms = 2000}) => actions.toast(t(key), ms)}
      askCode={(phoneOrEmail, outcome) =>
        actions.getUserForgetPasswdVerification({serverAddr, phoneOrEmail, ...outcome})
      }
      send={({email: phoneOrEmail, code: verifCode, password}, outcome) =>
        actions.resetUserPasswd({serverAddr, phoneOrEmail, password, verifCode, ...outcome})
      }
      onDone={actions.saveUserPhone}
      onBack={navigation.goBack}
    />
  );
};
