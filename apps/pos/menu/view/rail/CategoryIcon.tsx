import { BeerSteinIcon } from 'phosphor-react-native/src/icons/BeerStein';
import { BowlFoodIcon } from 'phosphor-react-native/src/icons/BowlFood';
import { BreadIcon } from 'phosphor-react-native/src/icons/Bread';
import { CakeIcon } from 'phosphor-react-native/src/icons/Cake';
import { CarrotIcon } from 'phosphor-react-native/src/icons/Carrot';
import { CheeseIcon } from 'phosphor-react-native/src/icons/Cheese';
import { CoffeeIcon } from 'phosphor-react-native/src/icons/Coffee';
import { EggIcon } from 'phosphor-react-native/src/icons/Egg';
import { FireIcon } from 'phosphor-react-native/src/icons/Fire';
import { FishIcon } from 'phosphor-react-native/src/icons/Fish';
import { ForkKnifeIcon } from 'phosphor-react-native/src/icons/ForkKnife';
import { HamburgerIcon } from 'phosphor-react-native/src/icons/Hamburger';
import { IceCreamIcon } from 'phosphor-react-native/src/icons/IceCream';
import { LeafIcon } from 'phosphor-react-native/src/icons/Leaf';
import { MartiniIcon } from 'phosphor-react-native/src/icons/Martini';
import { PintGlassIcon } from 'phosphor-react-native/src/icons/PintGlass';
import { PizzaIcon } from 'phosphor-react-native/src/icons/Pizza';
import { SquaresFourIcon } from 'phosphor-react-native/src/icons/SquaresFour';
import { WineIcon } from 'phosphor-react-native/src/icons/Wine';

/** By the keys that the back office stores in a category's `image_url`. */
const ICONS = new Map(
  Object.entries({
    beer: BeerSteinIcon,
    bowl: BowlFoodIcon,
    bread: BreadIcon,
    burger: HamburgerIcon,
    cake: CakeIcon,
    carrot: CarrotIcon,
    cheese: CheeseIcon,
    cocktail: MartiniIcon,
    coffee: CoffeeIcon,
    cutlery: ForkKnifeIcon,
    egg: EggIcon,
    fish: FishIcon,
    flame: FireIcon,
    'ice-cream': IceCreamIcon,
    leaf: LeafIcon,
    pizza: PizzaIcon,
    soda: PintGlassIcon,
    wine: WineIcon,
  }),
);

interface CategoryIconProps {
  imageUrl: string | null | undefined;
  color: string;
  size?: number;
}

export function CategoryIcon({ imageUrl, color, size = 24 }: CategoryIconProps) {
  const Icon = ICONS.get(imageUrl ?? '') ?? SquaresFourIcon;
  return <Icon color={color} size={size} />;
}
