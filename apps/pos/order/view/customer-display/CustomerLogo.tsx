import { Image, View } from 'react-native';
import { SvgUri } from 'react-native-svg';
import { layout } from '@/ui/layout';
import { reportCustomerDisplayError } from '../../data/customerDisplayStore';

const SVG_ADDRESS = /\.svg([?#].*)?$/i;
const SIZE = { width: '40%', height: '55%' } as const;

const reportFailure = () => reportCustomerDisplayError('The customer screen logo could not load.');

export function CustomerLogo({ logo }: { logo: string | null }) {
  return (
    <View style={[layout.fill, layout.centered]}>
      {logo !== null &&
        (SVG_ADDRESS.test(logo) ? (
          <SvgUri uri={logo} {...SIZE} onError={reportFailure} />
        ) : (
          <Image
            source={{ uri: logo }}
            alt="Restaurant logo"
            resizeMode="contain"
            style={SIZE}
            onError={reportFailure}
          />
        ))}
    </View>
  );
}
