import { View } from 'react-native';
import { Picture } from '@/platform/Picture';
import { layout } from '@/ui/layout';
import { reportCustomerDisplayError } from '../../data/customerDisplayStore';

const reportFailure = () => reportCustomerDisplayError('The customer screen logo could not load.');

export function CustomerLogo({ logo }: { logo: string | null }) {
  return (
    <View style={[layout.fill, layout.centered]}>
      {logo !== null && <Picture uri={logo} width="40%" height="55%" onError={reportFailure} />}
    </View>
  );
}
