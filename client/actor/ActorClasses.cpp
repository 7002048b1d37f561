#include "client/actor/AnimationListener.h"
#include "client/actor/DynamicManager.h"
#include "client/actor/Flexil.h"
#include "client/actor/FlexilCollider.h"
#include "client/actor/PropBehaviours.h"
#include "engine/core/Class.h"

namespace client {

void registerActorClasses() {
    using engine::Component;
    using engine::describe;

    describe<AnimationListener, Component>("AnimationListener")
        .method<&AnimationListener::OnAttack>("OnAttack")
        .method<&AnimationListener::OnfukongAnimation>("OnfukongAnimation")
        .method<&AnimationListener::OnIntoAnimation>("OnIntoAnimation")
        .method<&AnimationListener::OnExitAnimation>("OnExitAnimation")
        .method<&AnimationListener::OnSpecialEventCall>("OnSpecialEventCall")
        .method<&AnimationListener::OnCompleteRushing>("OnCompleteRushing")
        .method<&AnimationListener::RushToWait>("RushToWait")
        .method<&AnimationListener::dunpa>("dunpa");
    describe<Flexil>("Flexil")
        .field<&Flexil::name>("name")
        .field<&Flexil::m_Root>("m_Root")
        .field<&Flexil::m_UpdateRate>("m_UpdateRate")
        .field<&Flexil::m_UpdateMode>("m_UpdateMode")
        .field<&Flexil::m_Damping>("m_Damping")
        .field<&Flexil::m_DampingDistrib>("m_DampingDistrib")
        .field<&Flexil::m_Elasticity>("m_Elasticity")
        .field<&Flexil::m_ElasticityDistrib>("m_ElasticityDistrib")
        .field<&Flexil::m_Stiffness>("m_Stiffness")
        .field<&Flexil::m_StiffnessDistrib>("m_StiffnessDistrib")
        .field<&Flexil::m_Inert>("m_Inert")
        .field<&Flexil::m_InertDistrib>("m_InertDistrib")
        .field<&Flexil::m_Radius>("m_Radius")
        .field<&Flexil::m_RadiusDistrib>("m_RadiusDistrib")
        .field<&Flexil::m_EndLength>("m_EndLength")
        .field<&Flexil::m_EndOffset>("m_EndOffset")
        .field<&Flexil::m_Gravity>("m_Gravity")
        .field<&Flexil::m_Force>("m_Force")
        .field<&Flexil::m_Colliders>("m_Colliders")
        .field<&Flexil::m_Exclusions>("m_Exclusions")
        .field<&Flexil::m_FreezeAxis>("m_FreezeAxis")
        .field<&Flexil::m_DistantDisable>("m_DistantDisable")
        .field<&Flexil::m_ReferenceObject>("m_ReferenceObject")
        .field<&Flexil::m_DistanceToObject>("m_DistanceToObject")
        .property<float, &Flexil::GetWeight, &Flexil::SetWeight>("m_Weight");
    describe<DynamicManager, Component>("DynamicManager").field<&DynamicManager::bones>("bones");
    describe<FlexilColliderBase, Component>("FlexilColliderBase")
        .field<&FlexilColliderBase::m_Direction>("m_Direction")
        .field<&FlexilColliderBase::m_Center>("m_Center")
        .field<&FlexilColliderBase::m_Bound>("m_Bound");
    describe<FlexilCollider, FlexilColliderBase>("FlexilCollider")
        .field<&FlexilCollider::m_Radius>("m_Radius")
        .field<&FlexilCollider::m_Height>("m_Height");
    describe<FlexilPlaneCollider, FlexilColliderBase>("FlexilPlaneCollider");
    describe<Floater, Component>("Floater")
        .field<&Floater::degreesPerSecond>("degreesPerSecond")
        .field<&Floater::amplitude>("amplitude")
        .field<&Floater::frequency>("frequency");
    describe<GiveValue, Component>("GiveValue")
        .field<&GiveValue::minSclae>("minSclae")
        .field<&GiveValue::maxSclae>("maxSclae")
        .field<&GiveValue::alphaNode>("alphaNode");
}

}  // namespace client
